import { beforeEach, expect, test, vi } from 'vitest';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { runAutoMemo } from './auto-memo.js';
import { estimateContextTokens } from './context-estimate.js';
import { getThresholdForModel } from './model-thresholds.js';

let stored: Record<string, string>;
let memo: string | null;
let truncated: true | undefined;
let gptModel: string;
const memoRequests: { messages: { role: string; content: string }[]; targetGenus?: string }[] = [];

beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  stored = { 'kestrelbay:autoMemoEnabled': 'true', 'kestrelbay:autoMemoThreshold': '8000' };
  memo = 'They compared three routes and chose the northern one for its huts.';
  truncated = undefined;
  gptModel = 'gpt-4.1';
  memoRequests.length = 0;
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored[key] ?? null });
  vi.stubGlobal('fetch', async (path: string, options?: { body: string }) => {
    if (path === '/api/settings') return Response.json({ models: { openai: gptModel } });
    memoRequests.push(JSON.parse(options!.body));
    if (memo === null) return Response.json({ error: 'No key' }, { status: 500 });
    return Response.json({ memo, truncated });
  });
});

/** Turns from the oldest to the newest, a profile above them, and the input node that they lead to. */
function openChain(turns: NodeData[]) {
  const nodes: CanvasNode[] = [
    { id: 'profile', type: 'contextProfile', position: { x: 0, y: -100 }, data: {} },
    ...turns.map((data, index) => ({
      id: `t${index}`,
      type: index % 2 ? 'gptResponse' : 'gptInput',
      // The newest lies beside the input node.
      position: index < turns.length - 1 ? { x: 0, y: index * 100 } : { x: 100, y: 2000 },
      data,
    })),
    { id: 'input', type: 'gptInput', position: { x: 700, y: 2000 }, data: {} },
  ];
  const edges = nodes.slice(1).map(({ id }, index) => ({ id, source: nodes[index]!.id, target: id }));
  const { canvas, toasts } = createTestCanvas({ nodes, edges });
  return { canvas, toasts, run: () => runAutoMemo(canvas, canvas.getNode('input')!, 'Go on') };
}

const turns = (count: number, text = 'Hello') =>
  Array.from({ length: count }, (_, index) => ({
    [index % 2 ? 'content' : 'userMessage']: `${text} ${index}`,
  }));

test('a long conversation is condensed but for its newest turns', async () => {
  const { canvas, toasts, run } = openChain(turns(10));
  // A message to several models starts one run for each.
  expect(await Promise.all([run(), run()])).toEqual([true, true]);
  expect(memoRequests).toHaveLength(1);
  expect(memoRequests[0]!.messages[1]!.content).toBe(
    'Condense this conversation into a memo:\n\nUser: Hello 0\n\nAssistant: Hello 1\n\nUser: Hello 2\n\nAssistant: Hello 3\n\nUser: Hello 4',
  );
  const bypassed = canvas.getNodes().filter(({ data }) => data.bypassed);
  expect(bypassed.map(({ id }) => id)).toEqual(['t0', 't1', 't2', 't3', 't4']);
  const memoNode = canvas.getNodes().at(-1)!;
  expect(memoNode).toMatchObject({
    type: 'memo',
    position: { x: 100, y: 2440 },
    data: {
      label: 'Auto-Memo (5 nodes)',
      content: memo,
      replacesNodes: ['t4', 't3', 't2', 't1', 't0'],
      keptRecentNodes: ['t9', 't8', 't7', 't6', 't5'],
    },
  });
  expect(canvas.getEdges().slice(-2)).toMatchObject([
    { source: 'profile', target: memoNode.id },
    { source: memoNode.id, target: 'input' },
  ]);
  expect(toasts).toEqual([
    'Condensing 5 upstream nodes into memo (keeping 5 recent live)...',
    'Condensed 5 nodes (~9k tokens) into memo; kept 5 recent live',
  ]);
});

test('another branch of the same conversation is as long, and gets a memo of its own', async () => {
  const { canvas, run } = openChain(turns(10));
  const branch: CanvasNode = { id: 'branch', type: 'gptInput', position: { x: 1400, y: 2000 }, data: {} };
  canvas.setNodes((nodes) => [...nodes, branch]);
  canvas.setEdges((edges) => [...edges, { id: 'branch', source: 't9', target: 'branch' }]);
  await run();
  expect(await runAutoMemo(canvas, branch, 'Go on')).toBe(true);
  expect(memoRequests[1]).toEqual(memoRequests[0]);
  // Both messages have theirs now.
  expect([await run(), await runAutoMemo(canvas, branch, 'Go on')]).toEqual([false, false]);
});

test.each<[string, () => void, number]>([
  ['switched off', () => delete stored['kestrelbay:autoMemoEnabled'], 0],
  ['below the threshold', () => (stored['kestrelbay:autoMemoThreshold'] = '8100'), 0],
  ['no turn kept', () => (stored['kestrelbay:autoMemoRecentTurnsKept'] = '0'), 8],
  ['too few turns to condense', () => (stored['kestrelbay:autoMemoRecentTurnsKept'] = '6'), 0],
])('%s', async (_case, prepare, condensed) => {
  prepare();
  const { canvas, run } = openChain(turns(8));
  expect(await run()).toBe(condensed > 0);
  expect(canvas.getNodes().filter(({ data }) => data.bypassed)).toHaveLength(condensed);
});

test.each([
  ['gpt-4.1', false],
  ['o3', true],
])('without a threshold of the user, that of %s counts', async (model, isCondensed) => {
  stored['kestrelbay:autoMemoThreshold'] = 'abc';
  gptModel = model;
  const { run } = openChain(turns(10, 'x'.repeat(12_000)));
  expect(await run()).toBe(isCondensed);
});

test('who talks to a model on this machine has the memo written there', async () => {
  const { canvas, run } = openChain(turns(10));
  canvas.setNodes((nodes) =>
    nodes.map((node) => (node.id === 'input' ? { ...node, type: 'localChatInput' } : node)),
  );
  await run();
  expect(memoRequests).toMatchObject([{ targetGenus: 'local' }]);
  // Which writes no longer ones.
  expect(memoRequests[0]?.messages[0]?.content).toContain('Length: 400-500 words.');
});

test('a picture that goes along with the new message is not condensed', async () => {
  const { canvas, run } = openChain(turns(10));
  const picture = { id: 'picture', type: 'imageContext', position: { x: 0, y: 0 }, data: {} };
  canvas.setNodes((nodes) => [...nodes, picture]);
  canvas.setEdges((edges) => [...edges, { id: 'attached', source: 'picture', target: 'input' }]);
  expect(await run()).toBe(true);
  expect(canvas.getNode('picture')).toEqual(picture);
});

test('one huge turn takes the whole budget of those that stay live', async () => {
  const { canvas, run } = openChain([...turns(6), { userMessage: 'x'.repeat(8000) }]);
  await run();
  expect(canvas.getNode('t6')!.data.bypassed).toBeUndefined();
  expect(canvas.getNode('t5')!.data.bypassed).toBe(true);
});

test.each<[answer: string | null, toast: string, truncated?: true]>([
  [null, 'Auto-memo failed — HTTP 500 — No key. Continuing with full history.'],
  ['  ', 'Auto-memo failed — memo route returned empty content. Continuing with full history.'],
  ['Too short', 'Auto-memo failed. Continuing with full history.'],
  [
    'They compared',
    'Auto-memo failed — the memo became too long and broke off. Continuing with full history.',
    true,
  ],
])('without a memo (%j) the conversation stays whole', async (answer, toast, isBroken) => {
  memo = answer;
  truncated = isBroken;
  const { canvas, toasts, run } = openChain(turns(10));
  const before = canvas.getNodes();
  expect(await run()).toBe(false);
  expect(canvas.getNodes()).toBe(before);
  expect(toasts.at(-1)).toBe(toast);
});

test('what a provider has counted is better than a guess from lengths', () => {
  const node = (id: string, type: string, data: NodeData) => ({ id, type, data, position: { x: 0, y: 0 } });
  const nodes = [
    node('old', 'gptResponse', { content: 'x'.repeat(4000), timestamp: '2026-01-01' }),
    node('counted', 'gptResponse', {
      actualInputTokens: 12_000,
      actualOutputTokens: 800,
      tokensRecordedAt: '2026-01-02',
    }),
    node('new', 'gptResponse', { content: 'x'.repeat(400), timestamp: '2026-01-03' }),
    node('off', 'gptResponse', { content: 'x'.repeat(400), timestamp: '2026-01-03', bypassed: true }),
  ];
  const ids = nodes.map(({ id }) => id);
  expect(estimateContextTokens(ids, nodes, 'Ten letters')).toEqual({
    upstreamTokens: 12_900,
    inputTokens: 3,
    totalTokens: 12_903,
    nodeCount: 2,
    mode: 'baseline',
  });
  const call = node('call', 'toolCall', { toolName: 'read', toolResult: { a: 1 } });
  const script = node('script', 'codeNode', { scriptOutput: 0 });
  expect(estimateContextTokens(['call', 'script', 'gone'], [call, script], '')).toMatchObject({
    upstreamTokens: 8004,
    nodeCount: 2,
    mode: 'estimate',
  });
});

test.each([
  [undefined, 24_000],
  ['claude-opus-4-7', 150_000],
  ['claude-sonnet-4-6[1m]', 700_000],
  ['gpt-4.1', 96_000],
  ['gpt-5-mini', 150_000],
  ['grok-4-fast', 700_000],
  ['grok-2-vision', 96_000],
  ['o3', 24_000],
])('%s works well with up to %d tokens', (model, threshold) => {
  expect(getThresholdForModel(model)).toBe(threshold);
});
