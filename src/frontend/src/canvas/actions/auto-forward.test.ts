import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CanvasEdge, CanvasNode, NodeData } from '../../../../shared/graph/graph-records.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { startAutoForward } from './auto-forward.js';
import type { ChatActions } from './chat-actions.js';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const node = (id: string, type: string, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});
const edge = (source: string, target: string, autoForward = false): CanvasEdge => ({
  id: `${source}-${target}`,
  source,
  target,
  data: { autoForward },
});
const finished = (content: string) => ({ content, streamStatus: 'complete' as const });
const writeFile = { toolName: 'write_file_content', toolArgs: '{"filePath":"plan.md"}' };

/** An input node that leads to an answer and, by a forward edge, to two more input nodes. */
function start(answers: CanvasNode[], chain: CanvasEdge[]) {
  const test = createTestCanvas({
    nodes: [node('ask', 'claudeInput'), node('next', 'gptInput'), node('also', 'localChatInput')],
    edges: [edge('ask', 'next', true), edge('ask', 'also', true)],
  });
  const sent: string[] = [];
  const note = (text: string, id: string) => void sent.push(`${id}: ${text}`);
  const actions = { submitGPTStream: note, submitLocalChatStream: note } as unknown as ChatActions;
  const forward = startAutoForward({ ...test, actions });
  const arrive = () => {
    test.canvas.setEdges((edges) => [...edges, ...chain]);
    test.canvas.setNodes((nodes) => [...nodes, ...answers]);
  };
  return { ...test, forward, arrive, sent };
}

test('a finished answer goes on to each forward target, once', async () => {
  const { canvas, arrive, sent } = start(
    [node('answer', 'claudeResponse', finished('Pack light.'))],
    [edge('ask', 'answer')],
  );
  arrive();
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(500);
  canvas.updateNodeData('answer', { label: 'Claude:' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual(['next: Pack light.', 'also: Pack light.']);
});

test('of a turn with several steps only the last answer goes on, with the files that were written', async () => {
  const { arrive, sent } = start(
    [
      node('interim', 'claudeResponse', finished('Let me write that down.')),
      node('tool', 'toolCall', writeFile),
      node('answer', 'claudeResponse', finished('Done.')),
    ],
    [edge('ask', 'interim'), edge('interim', 'tool'), edge('tool', 'answer')],
  );
  arrive();
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toHaveLength(2);
  expect(sent[0]).toBe(
    [
      'next: Done.',
      '',
      '[Auto-forward context] The previous model wrote files to the project workspace:',
      '- plan.md',
      'Use read_file_content to read the files, then enhance or continue the work.',
    ].join('\n'),
  );
});

test.each<[string, NodeData, RegExp | null]>([
  [
    'names the tools of an answer without words',
    { toolName: 'list_files', toolArgs: { path: 'src' } },
    /^next: The previous model used tools: list_files \(src\)\. Check/,
  ],
  [
    'names the files of an answer without words',
    writeFile,
    /^next: The previous model wrote files to the project workspace:\n- plan\.md\n\nUse/,
  ],
  ['sends nothing when there is nothing to tell', {}, null],
])('%s', async (_, tool, message) => {
  const { arrive, sent } = start(
    [node('tool', 'toolCall', tool), node('answer', 'claudeResponse', finished(' '))],
    [edge('ask', 'tool'), edge('tool', 'answer')],
  );
  arrive();
  await vi.advanceTimersByTimeAsync(500);
  if (message) expect(sent[0]).toMatch(message);
  else expect(sent).toEqual([]);
});

test('answers of a graph that opens are not sent again; an edge switched on later sends the newest', async () => {
  const { canvas, forward, arrive, sent } = start(
    [
      node('answer', 'claudeResponse', finished('Old news')),
      node('other', 'grokInput'),
      node('reply', 'grokResponse', finished('Newer')),
    ],
    [edge('ask', 'answer'), edge('other', 'reply'), edge('other', 'next')],
  );
  forward.withoutForwarding(arrive);
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual([]);
  canvas.setEdges((edges) =>
    edges.map((known) =>
      known.source === 'other' && known.target === 'next' ? edge('other', 'next', true) : known,
    ),
  );
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual(['next: Newer']);
});

test('a circle of forward edges does not send for ever', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { canvas, arrive, sent } = start(
    [node('answer', 'claudeResponse', finished('One'))],
    [edge('ask', 'answer')],
  );
  arrive();
  await vi.advanceTimersByTimeAsync(500);
  canvas.setEdges((edges) => [...edges, edge('ask', 'again')]);
  canvas.setNodes((nodes) => [...nodes, node('again', 'claudeResponse', finished('Two'))]);
  await vi.advanceTimersByTimeAsync(9000);
  expect(sent).toEqual(['next: One', 'also: One']);
});
