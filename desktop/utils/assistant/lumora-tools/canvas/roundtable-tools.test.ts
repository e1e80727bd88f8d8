import { expect, test } from 'vitest';
import type { CanvasChange } from '#shared/lumora/lumora-tool-events.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { openLumoraTools } from '../test-lumora-tools.js';
import type { ToolTurn } from '../tool-types.js';
import { createRoundtableTools } from './roundtable-tools.js';

const { memoryManager } = await openLumoraTools();
const { tools } = createRoundtableTools({ memoryManager });
const changes: CanvasChange[] = [];
const turn = {
  viewContext: { graphId: 'trip' },
  async changeCanvas(change: CanvasChange) {
    changes.push(change);
    return { applied: true };
  },
} as unknown as ToolTurn;

async function call(name: string, args: JsonRecord): Promise<unknown> {
  return tools.find((tool) => tool.name === name)!.run(args, turn);
}

async function saveGraph(...nodes: [id: string, type: string, y: number, data: object][]): Promise<void> {
  await memoryManager.saveGraphDefinition('trip', {
    nodes: nodes.map(([id, type, y, data]) => ({ id, type, position: { x: 0, y }, data })),
    edges: nodes.slice(1).map(([id]) => ({ source: nodes[0]![0], target: id })),
  });
}

test('a roundtable has two models at least, and starts when it is fired', async () => {
  for (const providers of [['claude', 'local'], ['claude', 'Claude'], 'claude,gpt']) {
    await expect(call('spawn_roundtable', { content: 'Why?', providers })).rejects.toThrow(
      'at least 2 providers',
    );
  }
  const providers = ['claude', 'gpt'];
  const spawned = { content: 'Why?', providers, synthesisDepth: 'deep' };
  expect(await call('spawn_roundtable', spawned)).toMatchObject({ providers, synthesisDepth: 'basic' });

  await saveGraph(['rt-1', 'enhancedLumoraInput', 0, {}], ['orch-1', 'orchestratorInput', 0, {}]);
  await expect(call('fire_roundtable', { nodeId: 'orch-1' })).rejects.toThrow(
    "Node 'orch-1' is type 'orchestratorInput', not enhancedLumoraInput. fire_roundtable only works",
  );
  await call('fire_roundtable', { nodeId: 'rt-1' });
  expect(changes).toMatchObject([
    { type: 'lumora-canvas-spawn-roundtable', nodeId: expect.stringMatching(/^rt-[a-z0-9]{6}$/) },
    { type: 'lumora-canvas-fire-roundtable', nodeId: 'rt-1' },
  ]);
});

test('the latest run of a roundtable is read, each voice apart from the synthesis', async () => {
  const input = ['rt-1', 'enhancedLumoraInput', 0, { userMessage: 'Why?' }] as const;
  await saveGraph([...input]);
  expect(await call('read_roundtable_responses', { nodeId: 'rt-1' })).toMatchObject({
    prompt: 'Why?',
    panelResponses: [],
    synthesis: null,
    summary: '0 panel round(s); no synthesis yet.',
  });

  const roundtableResults = [
    { provider: 'claude', text: '', response: 'X', processingTime: 9 },
    { provider: 'gpt', text: 'Y', latencyMs: 7, tokenCount: 2 },
  ];
  await saveGraph(
    [...input],
    ['old', 'enhancedLumoraResponse', 800, { content: 'Old' }],
    ['new', 'enhancedLumoraResponse', 1200, { content: 'All', streamStatus: 'streaming', roundtableResults }],
  );
  expect(await call('read_roundtable_responses', { nodeId: 'rt-1' })).toMatchObject({
    panelResponses: [
      { provider: 'claude', model: null, content: 'X', latencyMs: 9, tokenCount: null },
      { provider: 'gpt', content: 'Y', latencyMs: 7, tokenCount: 2 },
    ],
    synthesis: { nodeId: 'new', content: 'All', stage: null },
    summary: '2 panel round(s); synthesis streaming (3 chars).',
  });
});
