import { expect, test } from 'vitest';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { openLumoraTools } from '../test-lumora-tools.js';
import type { ToolTurn } from '../tool-types.js';

const node = (id: string, type: string, data: NodeData = {}, x = 0, y = 0): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data,
});
const edge = (source: string, target: string) => ({ id: `${source}-${target}`, source, target });

async function openCanvas(graphs: Record<string, SavedGraph>, place: Partial<ToolTurn> = {}) {
  const tools = await openLumoraTools();
  for (const [id, graph] of Object.entries(graphs)) {
    await tools.memoryManager.saveGraphDefinition(id, graph);
  }
  const viewContext = { graphId: Object.keys(graphs)[0] };
  return { ...tools, call: tools.beginTurn({ currentView: 'flows', viewContext, ...place }) };
}

const TRIP: SavedGraph = {
  nodes: [
    node('low', 'claudeInput', { userMessage: 'Hello', content: ' ' }, 5, 900),
    node('tool', 'toolCall', { toolName: 'fs-read', toolResult: 'r'.repeat(9000), status: 'done' }),
    node('long', 'memo', { content: 'c'.repeat(201), label: 'Long' }, 0, 50),
  ],
  edges: [edge('low', 'tool')],
};

test('the canvas is read from its top down, each node by what it says', async () => {
  const { call } = await openCanvas({ trip: TRIP });
  const { nodes, ...counts } = await call('list_canvas_nodes', { limit: 2 });
  expect(counts).toEqual({
    graphId: 'trip',
    totalCount: 3,
    returnedCount: 2,
    typeFilter: null,
    tally: { toolCall: 1, memo: 1 },
  });
  expect(nodes).toMatchObject([
    { id: 'tool', preview: 'fs-read', label: null },
    { id: 'long', preview: `${'c'.repeat(197)}...`, label: 'Long', positionY: 50 },
  ]);
  const inputs = await call('list_canvas_nodes', { typeFilter: [' claudeInput ', ''] });
  expect(inputs.nodes).toMatchObject([{ id: 'low', preview: 'Hello' }]);
  expect((await call('list_canvas_nodes', { typeFilter: [''] })).totalCount).toBe(0);

  expect(await call('read_node_content', { nodeId: 'tool' })).toEqual({
    nodeId: 'tool',
    type: 'toolCall',
    label: null,
    source: null,
    toolName: 'fs-read',
    toolResult: 'r'.repeat(4000),
    toolStatus: 'done',
    position: { x: 0, y: 0 },
  });
});

test('the assistant reads what the user has decided, and code that was moved out of an answer', async () => {
  const options = [
    { id: 'o1', label: 'Sea' },
    { id: 'o2', label: 'Hills' },
  ];
  const decision = { question: 'Where to?', options, selectedOption: 'o2', status: 'resolved' };
  const movedCode = [{ reference: '[a.ts]', block: '```ts\nsail()\n```' }];
  const nodes = [
    node('decision', 'decisionPoint', decision),
    node('answer', 'claudeResponse', { content: 'Run [a.ts] now', movedCode }),
  ];
  const { call } = await openCanvas({ trip: { nodes, edges: [] } });
  expect(await call('read_node_content', { nodeId: 'decision' })).toMatchObject({
    question: 'Where to?',
    options: ['Sea', 'Hills'],
    answer: 'Hills',
  });
  expect(await call('read_node_content', { nodeId: 'answer' })).toMatchObject({
    content: 'Run ```ts\nsail()\n``` now',
  });
});

test('the open graph is final; without one, the graph is found by its node or its size', async () => {
  const other = { nodes: [node('elsewhere', 'memo')], edges: [] };
  const { call, beginTurn } = await openCanvas({ trip: TRIP, other, empty: { nodes: [], edges: [] } });
  const read = { nodeId: 'elsewhere' };
  expect(await call('read_node_content', read)).toBe("Node 'elsewhere' not found in graph 'trip'.");
  for (const viewContext of [{}, { graphId: '../trip' }]) {
    const unplaced = beginTurn({ currentView: 'flows', viewContext });
    expect(await unplaced('read_node_content', read)).toMatchObject({ type: 'memo' });
    expect(await unplaced('list_canvas_nodes')).toMatchObject({ graphId: 'trip' });
  }
  const nowhere = await openCanvas({});
  expect(await nowhere.call('list_canvas_nodes')).toEqual({ nodes: [], note: 'No graph found.' });
});

const mintedId = (prefix: string) => expect.stringMatching(new RegExp(`^${prefix}-[a-z0-9]{6}$`));

test.each<[string, JsonRecord, JsonRecord]>([
  ['add_note', { content: ' Hi ', x: '1' }, { nodeId: mintedId('note'), content: 'Hi', x: null, y: null }],
  ['connect_nodes', { sourceId: 'tool', targetId: 'low' }, { sourceId: 'tool', targetId: 'low' }],
  ['move_node', { nodeId: 'low', x: '120', y: 0 }, { nodeId: 'low', x: 120, y: 0 }],
  ['remove_node', { nodeId: 'low' }, { nodeId: 'low' }],
  [
    'create_decision_point',
    { question: 'When?', options: ['Never', ' ', 2027], x: 1, y: 2 },
    { nodeId: mintedId('decision'), options: ['Never', '2027'], x: 1, y: 2 },
  ],
  ['auto_layout_graph', { direction: 'tb' }, { direction: 'LR' }],
  ['clear_canvas', { confirm: true }, { type: 'lumora-canvas-clear' }],
])('%s is done once the canvas has done it', async (name, args, change) => {
  const { call, changes } = await openCanvas({ trip: TRIP });
  expect(await call(name, args)).toMatchObject({ success: true });
  expect(changes).toMatchObject([change]);

  const refused = await openCanvas(
    { trip: TRIP },
    { changeCanvas: async () => ({ applied: false, reason: 'It is closed.' }) },
  );
  expect(await refused.call(name, args)).toBe('The canvas was not changed. It is closed.');
});

test.each([
  ['add_note', { content: ' ' }, 'content is required.'],
  ['connect_nodes', { sourceId: 'low' }, 'Both sourceId and targetId are required.'],
  ['connect_nodes', { sourceId: 'low', targetId: 'low' }, 'Cannot connect a node to itself.'],
  ['connect_nodes', { sourceId: 'new', targetId: 'low' }, 'Missing node(s): source=MISSING target=ok.'],
  ['move_node', { nodeId: 'low', x: 1 }, 'x and y must be finite numbers (canvas world coordinates).'],
  [
    'create_decision_point',
    { question: 'Where?', options: ['A', ' ', { label: 'B' }] },
    'At least 2 options required.',
  ],
  ['clear_canvas', { confirm: 'true' }, expect.stringContaining('requires confirm: true')],
  [
    'connect_nodes',
    { sourceId: 'low', targetId: 'tool' },
    expect.objectContaining({ alreadyConnected: true }),
  ],
])('%s with %j leaves the canvas alone', async (name, args, answer) => {
  const { call, changes } = await openCanvas({ trip: TRIP });
  expect(await call(name, args)).toEqual(answer);
  expect(changes).toEqual([]);
});

test('a message goes to the models that there are', async () => {
  const { call, changes } = await openCanvas({ trip: TRIP });
  const providers = ['Claude ', 'mistral', 'gpt'];
  const answer = await call('add_orchestrator_input', { content: ' Hi ', providers });
  expect(answer).toMatchObject({ content: 'Hi', providers: ['claude', 'gpt'], label: 'Orchestrator Input' });
  expect(answer.note).toContain(
    `\`read_orchestrator_responses({ orchestratorNodeId: "${answer.orchestratorNodeId}" })\``,
  );
  expect(changes).toEqual([
    {
      type: 'orchestrator-input-added',
      nodeId: expect.stringMatching(/^orch-[a-z0-9]{6}$/),
      content: 'Hi',
      providers: ['claude', 'gpt'],
      source: 'lumora-orchestrator',
      tool: 'add_orchestrator_input',
    },
  ]);
  expect(await call('add_orchestrator_input', { content: 'Hi', providers: ['mistral'] })).toMatch(
    /^add_orchestrator_input requires at least one valid provider from \["claude","gpt",.*"local"\]\.$/,
  );
});

test('the answers to one message are joined by provider, however many nodes they take', async () => {
  const chain = Array.from({ length: 16 }, (_, index) => node(`n${index}`, 'memo'));
  const { call } = await openCanvas({
    trip: {
      nodes: [
        node('ask', 'orchestratorInput', {
          userMessage: 'Why?',
          selectedProviders: ['claude', 'gpt', 'gemini', 'grok'],
        }),
        node('c3', 'claudeResponse', { content: 'B', streamStatus: 'complete' }, 700),
        node('c1', 'claudeResponse', { content: 'A', label: 'Claude', streamStatus: 'canceled' }, 100),
        node('c2', 'claudeResponse', { content: ' ' }, 400),
        node('g1', 'gptResponse', { streamStatus: 'error' }),
        node('g2', 'gptResponse', { streamStatus: 'streaming' }),
        node('search', 'toolCall', { toolName: 'web-search', status: 'done' }),
        ...chain,
        node('far', 'geminiResponse'),
      ],
      edges: [
        ...['c3', 'g1', 'n0'].map((id) => edge('ask', id)),
        ...[edge('c3', 'search'), edge('search', 'c1'), edge('c1', 'c2'), edge('g1', 'g2')],
        // A ring leads back to the message.
        edge('c2', 'ask'),
        ...chain.slice(1).map(({ id }, index) => edge(`n${index}`, id)),
        edge('n15', 'far'),
      ],
    },
  });
  const answer = await call('read_orchestrator_responses', { orchestratorNodeId: 'ask' });
  expect(answer.responses).toEqual([
    {
      provider: 'claude',
      content: 'A\n\nB',
      contentLength: 4,
      streamStatus: 'complete',
      partCount: 3,
      primaryNodeId: 'c1',
      allNodeIds: ['c1', 'c2', 'c3'],
      label: 'Claude',
    },
    expect.objectContaining({ provider: 'gpt', content: '', streamStatus: 'streaming', partCount: 2 }),
  ]);
  expect(answer.toolsObserved).toEqual([
    { nodeId: 'search', type: 'toolCall', toolName: 'web-search', status: 'done' },
  ]);
  expect(answer.summary).toBe(
    '2 provider response(s) found; 1 complete; 1 still streaming; 2 provider(s) missing from canvas: gemini, grok; 1 tool call(s) observed in the fan-out chain.',
  );
  expect(await call('read_orchestrator_responses', { orchestratorNodeId: 'c1' })).toContain(
    "is type 'claudeResponse', not orchestratorInput",
  );
});

test('of many messages the lowest are told in full, those with answers first', async () => {
  const ys = Array.from({ length: 12 }, (_, index) => index * 100);
  const { call } = await openCanvas({
    trip: {
      nodes: [
        ...ys.map((y) => node(`in${y}`, y % 200 ? 'gptInput' : 'orchestratorInput', {}, 0, y)),
        node('answer', 'gptResponse', { content: 'Yes' }),
      ],
      edges: [edge('in0', 'answer')],
    },
  });
  const { chains, summary, ...all } = await call('read_all_canvas_responses');
  expect(all).toMatchObject({ resolvedVia: 'viewContext', totalChains: 12, summarizedChainCount: 2 });
  expect(chains).toHaveLength(10);
  expect(chains.slice(0, 2)).toMatchObject([
    { chainAnchor: { nodeId: 'in0', authorSource: 'lumora-orchestrator' }, responseCount: 1 },
    { chainAnchor: { nodeId: 'in1100', authorSource: 'user' }, responses: [] },
  ]);
  expect(summary).toBe(
    "Graph 'trip' has 12 input chain(s) with 1 total response(s) (returning detail for top 10; 2 older chains summarized).",
  );
  const { orchestrators } = await call('list_recent_orchestrators', { limit: 2 });
  expect(orchestrators).toMatchObject([{ nodeId: 'in1000', interactionState: 'ready' }, { nodeId: 'in800' }]);
});
