import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { ChatActions } from '../actions/chat-actions.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { startAutoForward } from './auto-forward.js';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('document', { activeElement: null });
});
afterEach(() => void vi.useRealTimers());

const node = (id: string, type: string, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});
const edge = (path: string, autoForward = true): CanvasEdge => {
  const [source = '', target = ''] = path.split(' ');
  return { id: path, source, target, data: { autoForward } };
};
const call = (toolName: string, path: string, status = 'success') => ({
  toolName,
  toolArgs: JSON.stringify({ path }),
  status,
});

/** Input nodes joined by forward edges. Each model takes its time and answers with its name and what it was told. */
function start({ edges, secondsToAnswer = 1 }: { edges: CanvasEdge[]; secondsToAnswer?: number }) {
  const inputs = ['a', 'b', 'c', 'd'].map((id) => node(id, 'gptInput'));
  const { canvas, store } = createTestCanvas({
    nodes: [...inputs, node('table', 'orchestratorInput')],
    edges,
  });
  const sent: string[] = [];

  /** Adds the steps of a turn in a row, and only then completes its texts, one after another. */
  function answer(inputId: string, ...steps: CanvasNode[]): void {
    canvas.setNodes((nodes) => [...nodes, ...steps]);
    const row = [inputId, ...steps.map(({ id }) => id)];
    const chain = steps.map(({ id }, index) => edge(`${row[index]} ${id}`, false));
    canvas.setEdges((edges) => [...edges, ...chain]);
    for (const { id, type } of steps) {
      if (type === 'gptResponse') canvas.updateNodeData(id, { streamStatus: 'complete' });
    }
  }

  function submitGPTStream(text: string, inputId: string): void {
    // A further message gets a node beside the first.
    const name = /^input_(\w)_/.exec(inputId)?.[1] ?? inputId;
    sent.push(`${name}: ${text}`);
    canvas.updateNodeData(inputId, { userMessage: text });
    const reply = node(`${inputId}-${sent.length}`, 'gptResponse', { content: `${text}${name}` });
    setTimeout(() => answer(inputId, reply), secondsToAnswer * 1000);
  }

  const actions = { submitGPTStream } as unknown as ChatActions;
  return { canvas, sent, answer, submitGPTStream, ...startAutoForward({ store, canvas, actions }) };
}

test('answers travel along a chain of models, to several at once, and each only once', async () => {
  const { canvas, sent, submitGPTStream } = start({
    edges: [edge('a b'), edge('a c'), edge('a table'), edge('c d')],
  });
  submitGPTStream('Hi ', 'a');
  await vi.advanceTimersByTimeAsync(60_000);
  canvas.updateNodeData('a-1', { label: 'Read' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual(['a: Hi ', 'b: Hi a', 'c: Hi a', 'd: Hi ac']);
});

test.each([1, 20])('a circle comes to rest when models take %i s to answer', async (secondsToAnswer) => {
  const { canvas, sent, submitGPTStream } = start({ edges: [edge('a b'), edge('b a')], secondsToAnswer });
  submitGPTStream('', 'a');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(sent).toEqual(['a: ', 'b: a', 'a: ab']);
  submitGPTStream('Again ', 'a');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(sent.slice(3)).toEqual(['a: Again ', 'b: Again a', 'a: Again ab']);
  // What was said before stays, under its author.
  expect(canvas.getNode('a')!.data.userMessage).toBe('Again ');
  expect(canvas.getNode('b')!.data).toMatchObject({ userMessage: 'a', source: 'gpt', sentFrom: 'a-1' });
});

test.each<[string, CanvasNode[], string | null]>([
  [
    'of several texts only the last, with the files that were written',
    [
      node('1', 'gptResponse', { content: 'Let me write that down.' }),
      node('2', 'toolCall', call('write_file_content', 'plan.md')),
      node('3', 'toolCallGroup', {
        toolCalls: [
          call('edit_file_section', 'list.md'),
          call('edit_file_section', 'plan.md'),
          call('edit_file_section', 'lost.md', 'error'),
        ],
      }),
      node('4', 'gptResponse', { content: 'Done.' }),
    ],
    `Done.

[Auto-forward context] The previous model wrote files to the project workspace:
- plan.md
- list.md
Use read_file_content to read the files, then enhance or continue the work.`,
  ],
  [
    'the files of an answer without words',
    [
      node('1', 'toolCall', call('write_file_content', 'plan.md')),
      node('2', 'gptResponse', { content: ' ' }),
    ],
    `The previous model wrote files to the project workspace:
- plan.md

Use read_file_content to read the files and continue the task.`,
  ],
  [
    'the tools of an answer without words',
    [
      node('1', 'toolCallGroup', { toolCalls: [call('read_file', 'a.md'), { toolName: 'list_files' }] }),
      node('2', 'gptResponse'),
    ],
    'The previous model used tools: list_files, read_file (a.md). Check the project workspace for any files created and continue the task.',
  ],
  ['nothing when there is nothing to tell', [node('1', 'gptResponse', { content: ' ' })], null],
])('of a turn goes on: %s', async (_, steps, text) => {
  const { sent, answer } = start({ edges: [edge('a b')] });
  answer('a', ...steps);
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual(text === null ? [] : [`b: ${text}`]);
});

test('answers of a graph that opens are not sent again; an edge switched on later sends the newest', async () => {
  const { canvas, sent, answer, withoutForwarding } = start({ edges: [edge('a b'), edge('c b', false)] });
  withoutForwarding(() => {
    answer('a', node('1', 'gptResponse', { content: 'Paid for already' }));
    answer('c', node('2', 'gptResponse', { content: 'Old' }));
    answer('c', node('3', 'gptResponse', { content: 'Newer' }));
  });
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual([]);
  canvas.setEdges((edges) => edges.map((known) => (known.id === 'c b' ? edge('c b') : known)));
  await vi.advanceTimersByTimeAsync(500);
  expect(sent).toEqual(['b: Newer']);
});
