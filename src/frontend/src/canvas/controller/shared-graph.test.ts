import { expect, test } from 'vitest';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import type { Graph } from './merge-changes.js';
import { createSharedGraph } from './shared-graph.js';

/**
 * Plays windows `a`, `b` and `c`, which begin with the notes `m` and `n`: "a+x" adds a note, "a-x" deletes it, "a=x:Hi"
 * writes in it, "a^x" moves it, "a~x" joins `m` to it. "a>1" saves as state 1, "a<1" hears of that, and "a@1" is opened with
 * it. Returns what each window shows in the end, such as "m n:Hi^".
 */
function play(steps: string): string[] {
  const windows = new Map<string, { shared: ReturnType<typeof createSharedGraph>; graph: Graph }>();
  const saved = new Map<string, SavedGraph>([['0', { nodes: [note('m'), note('n')], edges: [] }]]);
  function open(name: string, graph: SavedGraph) {
    const shared = createSharedGraph();
    shared.begin(graph, graph);
    windows.set(name, { shared, graph });
  }
  for (const name of 'ab') open(name, saved.get('0')!);

  for (const [name = '', action, id = '', , ...text] of steps.split(' ')) {
    if (action === '@') {
      open(name, saved.get(id)!);
      continue;
    }
    const window = windows.get(name)!;
    const { shared, graph } = window;
    const { nodes, edges } = graph;
    const change = (fields: object) => nodes.map((each) => (each.id === id ? { ...each, ...fields } : each));
    if (action === '+') window.graph = { nodes: [...nodes, note(id)], edges };
    if (action === '-') window.graph = { nodes: nodes.filter((each) => each.id !== id), edges };
    if (action === '=') window.graph = { nodes: change({ data: { content: text.join('') } }), edges };
    if (action === '^') window.graph = { nodes: change({ position: { x: 9, y: 9 } }), edges };
    if (action === '~') window.graph = { nodes, edges: [...edges, { id: 'e', source: 'm', target: id }] };
    if (action === '>') saved.set(id, { ...graph, saves: shared.noteSave(graph) });
    if (action === '<') window.graph = shared.merge(saved.get(id)!, graph).graph;
  }
  return [...windows.values()].map(({ graph }) => describe(graph));
}

const note = (id: string) => ({ id, position: { x: 0, y: 0 }, data: { content: '' } });

function describe({ nodes, edges }: Graph): string {
  const notes = nodes.map(
    ({ id, data, position }) => id + (data.content ? `:${data.content}` : '') + (position.x ? '^' : ''),
  );
  return [...notes.toSorted(), ...edges.map(({ source, target }) => `${source}~${target}`)].join(' ');
}

test.each([
  ['a note is moved in one window and written in another', 'a=n:Hi b^n a>1 b<1 b>2 a<2', 'm n:Hi^'],
  ['a note is joined to one that is deleted elsewhere', 'a-n b~n a>1 b<1 b>2 a<2', 'm'],
  ['a slow save puts an older state in the place of a newer one', 'b-m b>1 a=n:Hi a<1 a>2 b<2 b<1', 'n:Hi'],
  [
    'both have saved before they heard of each other',
    'a+x b=m:Ho a>1 b>2 a<2 b<1 b=x:Hi b>3 a<3',
    'm:Ho n x:Hi',
  ],
  ['both write in a new note at once', 'a=n:Hi b=n:Ho a>1 b>2 a<2 b<1 a>3 b>4 a<4 b<3', 'm n:Hi\n\nHo'],
  ['one still writes when it hears of the other', 'a=n:Hi a>1 b=n:Ho b<1 b>2 a<2', 'm n:Hi\n\nHo'],
  ['one empties a note in which the other writes', 'a=n:Hi a>1 b<1 a=n: b=n:Ho a>2 b>3 a<3 b<2', 'm n:Ho'],
  [
    'both have long saved without hearing of each other',
    `a=n:Hi b=n:Ho b+x ${'a>1 b>2 '.repeat(30)}${'a<2 a>1 b<1 b>2 '.repeat(6)}`.trim(),
    'm n:Hi x',
  ],
])('two windows have the same, and all of it, when %s', (_what, steps, all) => {
  expect(play(steps)).toEqual([all, all]);
});

test('a window that was just opened keeps what another one had not heard of when it saved', () => {
  const [, b, c] = play('a+x a>1 b=n:Hi b>2 c@1 c<2 c>3 b<3 b>4 c<4');
  expect([b, c]).toEqual(['m n:Hi x', 'm n:Hi x']);
});
