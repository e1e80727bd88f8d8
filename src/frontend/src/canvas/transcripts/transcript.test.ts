import { afterEach, expect, test, vi } from 'vitest';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { findConversationChains } from './conversation-chains.js';
import { exportGraphAsMarkdown } from './markdown-transcript.js';
import { orderChain } from './order-chain.js';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const TYPES: Record<string, string> = {
  q: 'claudeInput',
  a: 'claudeResponse',
  t: 'toolCall',
  c: 'textContextBlock',
  m: 'memo',
  i: 'imageContext',
  o: 'textOutput',
  d: 'decisionPoint',
  f: 'orchestratorInput',
};

/** Nodes from top to bottom, of the type that their id begins with. */
function nodesOf(data: Record<string, NodeData>): CanvasNode[] {
  return Object.entries(data).map(([id, fields], index) => ({
    id,
    type: TYPES[id[0]!]!,
    position: { x: 0, y: index * 100 },
    data: fields,
  }));
}

/** "q1-a1 a1-q2" */
function edgesOf(text: string): CanvasEdge[] {
  return text.split(' ').map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
}

test.each([
  ['one conversation', 'q1 a1 q2', 'q1-a1 a1-q2', ['q1 a1 q2']],
  ['a branch belongs to its conversation', 'q1 a1 q2 q3', 'q1-a1 a1-q2 a1-q3', ['q1 a1 q2 q3']],
  ['where two meet, the first takes all', 'q1 q2 a1', 'q2-a1 q1-a1', ['q1 a1', 'q2']],
  ['an answer or a tool before it makes no beginning', 't1 q1 o1 q2', 't1-q1 o1-q2', ['q2']],
  ['context goes with the first that it leads to', 'q1 q2 c1 c2', 'c1-q1 c1-q2 c2-q1', ['c2 c1 q1', 'q2']],
  ['edges to nowhere', 'q1', 'gone-q1 q1-gone', ['q1']],
  ['a circle begins with its first question', 'a1 q1 a2 q2', 'q1-a1 a1-q2 q2-a2 a2-q1', ['q1 a1 q2 a2']],
])('conversations of a graph: %s', (_name, ids, edges, chains) => {
  const nodes = nodesOf(Object.fromEntries(ids.split(' ').map((id) => [id, {}])));
  expect(findConversationChains(nodes, edgesOf(edges)).map(({ nodeIds }) => nodeIds.join(' '))).toEqual(
    chains,
  );
});

test('the latest conversation comes first, under its first question', () => {
  const nodes = nodesOf({
    q1: { userMessage: 'x'.repeat(50) },
    q2: { userMessage: 'x'.repeat(51) },
    a2: { timestamp: '2025-01-02T00:00:00Z' },
    q3: {},
    a3: { timestamp: '2025-03-01T00:00:00Z' },
  });
  expect(findConversationChains(nodes, edgesOf('q2-a2 q3-a3'))).toMatchObject([
    { id: 'q3', label: 'Conversation', messageCount: 1 },
    { id: 'q2', label: `${'x'.repeat(47)}...`, messageCount: 2, lastTimestamp: '2025-01-02T00:00:00Z' },
    { id: 'q1', label: 'x'.repeat(50) },
  ]);
});

test('a message to several models is a question, and can begin a conversation', () => {
  const nodes = nodesOf({
    f1: { userMessage: 'Which beams?', source: 'user' },
    a1: { content: 'Oak' },
    a2: { content: 'Larch' },
    q1: { userMessage: 'From where?' },
    f2: { userMessage: 'Is it dear?', source: 'lumora-orchestrator' },
    f3: {},
  });
  const text = exportGraphAsMarkdown(nodes, edgesOf('f1-a1 f1-a2 a1-q1 q1-f2'));
  expect(text.split('\n').filter((line) => line && !/^[*-]/.test(line))).toEqual([
    ...['# Kestrelbay Conversation Export', '## Which beams?'],
    ...['### User', 'Which beams?', '### Assistant (claude)', 'Oak', '### Assistant (claude)', 'Larch'],
    ...['### User', 'From where?', '### Lumora', 'Is it dear?'],
  ]);
});

test.each([
  ['what leads to a node comes before it, wherever it lies', 'a1 q1', 'q1-a1', 'q1 a1'],
  ['where that leaves a choice, from top to bottom', 'q1 a1 a2 q2', 'q1-a2 q1-a1 a2-q2 a1-q2', 'q1 a1 a2 q2'],
  ['circles last', 'a1 a2 a3 q1', 'a1-a2 a2-a3 a3-a1', 'q1 a1 a2 a3'],
])('reading order: %s', (_name, ids, edges, order) => {
  const nodes = nodesOf(Object.fromEntries(ids.split(' ').map((id) => [id, {}])));
  expect(orderChain(nodes, edgesOf(edges), ids.split(' ').reverse()).join(' ')).toBe(order);
});

test('a transcript tells what was said, by whom, and with which tools', () => {
  vi.useFakeTimers({ now: new Date('2026-03-14T23:30:00') });
  const nodes = nodesOf({
    c1: { label: 'Budget', text: 'At most 500 euros' },
    q1: { userMessage: ' Where\nto? ' },
    t1: {
      toolName: 'memory-search',
      toolArgs: { query: 'y'.repeat(250) },
      toolResult: { found: 2 },
      status: 'error',
    },
    a1: {
      segments: [
        { type: 'thought', content: 'Hm.' },
        { type: 'assistantText', content: 'Lisbon.\n' },
      ],
      content: 'Unused',
      timestamp: '2026-03-14T10:00:00Z',
    },
    i1: { filePath: 'images/map.png', fileName: 'map.png' },
  });
  const edges = edgesOf('c1-q1 q1-t1 t1-a1 a1-i1');
  const withResults = exportGraphAsMarkdown(nodes, edges, {
    projectName: 'Spring',
    includeToolResults: true,
  });
  const results = '\n\n  ```\n  {\n    "found": 2\n  }\n  ```';
  expect(withResults).toBe(`# Spring

*Exported from Kestrelbay Knowledge Studio — 2026-03-14*

---

## Where to?

*Last activity: 2026-03-14T10:00:00Z*

> **Context:** At most 500 euros

### User

Where
to?

#### Tools

- \`memory-search\` (error) — {"query":"${'y'.repeat(190)}…${results}

### Assistant (claude)

Lisbon.

_[Image: map.png]_
`);
  expect(exportGraphAsMarkdown(nodes, edges, { projectName: 'Spring' })).toBe(
    withResults.replace(results, ''),
  );
  const sentOn = nodesOf({ q1: { userMessage: 'Lisbon.', source: 'gpt' } });
  expect(exportGraphAsMarkdown(sentOn, [])).toContain('### GPT\n\nLisbon.');
  expect(exportGraphAsMarkdown([], [])).toMatch(/\n\n_This graph has no conversation chains to export\._\n$/);
});

test('a transcript says where an answer has no end', () => {
  const nodes = nodesOf({
    q1: { userMessage: 'May I eat it?' },
    a1: { content: 'Yes, if', streamStatus: 'canceled' },
    a2: { content: 'Yes, but', streamStatus: 'error', error: 'Connection error' },
    a3: { content: 'Let me see.', streamStatus: 'error', isWhole: true },
  });
  expect(exportGraphAsMarkdown(nodes, edgesOf('q1-a1 q1-a2 q1-a3')).split('### Assistant (claude)')).toEqual([
    expect.any(String),
    '\n\nYes, if\n\n[The user stopped this answer before its end.]\n\n',
    '\n\nYes, but\n\n[This answer broke off before its end.]\n\n',
    '\n\nLet me see.\n',
  ]);
});
