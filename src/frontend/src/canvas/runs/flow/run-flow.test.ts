import { expect, test, vi } from 'vitest';
import type { BranchConfig, CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { type Answer, json } from '../../streams/test-chat-server.js';
import { prepareConversations } from '../../streams/test-conversation.js';
import { runFlow } from './run-flow.js';

const { answers, requests } = await prepareConversations();

const node = (id: string, type: string, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});
const edge = (source: string, target: string, branchConfig?: BranchConfig): CanvasEdge => ({
  id: `${source}-${target}`,
  source,
  target,
  branchConfig,
});
const tracks = { identity: true, projects: true, workingMemory: true, tools: true };
const PRIVATE: BranchConfig = { enabled: true, label: '', tracks: { ...tracks, identity: false } };
const SHUT: BranchConfig = { enabled: false, label: '', tracks };
const USER = node('user', 'userContext', {
  identity: 'Ada',
  currentProject: 'Trip',
  keyPreferences: ['tea'],
});

async function run(nodes: CanvasNode[], edges: CanvasEdge[]) {
  const { canvas } = createTestCanvas({ nodes, edges });
  const reports: string[] = [];
  await runFlow(canvas, (id, status, text) => {
    if (status !== 'running') reports.push(`${id} ${status}: ${text}`);
  });
  const prompt = requests.at(-1)?.body.messages?.[1].content as string | undefined;
  return { canvas, reports, prompt };
}

const says = (content: string) => json({ processedTurns: [{ type: 'assistantText', content }] });

test('a model works with what flows to it, and its answer flows on', async () => {
  answers.set('/api/chat', says('Pack light. {{inputs.user}}'));
  const prompt = 'Plan for {{inputs.user}} by {{inputs.gone}}';
  const { reports, prompt: first } = await run(
    [node('show', 'textOutput'), node('ai', 'ai', { prompt }), USER],
    [edge('user', 'ai'), edge('ai', 'show')],
  );
  expect(first).toBe(
    'Plan for {"type":"user_context","identity":"Ada","currentProject":"Trip","keyPreferences":["tea"]} by {{inputs.gone}}',
  );
  expect(reports).toEqual([
    'user completed: Context provided: Ada...',
    'ai completed: Pack light. {{inputs.user}}',
    'show updated: Pack light. {{inputs.user}}',
  ]);
});

test.each([
  ['filtered', PRIVATE, /"currentProject": "Trip"/],
  ['shut', SHUT, /^Inputs received: \{\}\./],
])('nothing gets past a branch that is %s, whatever stands behind it', async (_case, config, expected) => {
  answers.set('/api/chat', says('Ok'));
  for (const between of ['codeNode', 'contextGate', 'task']) {
    const data = { enabled: true, gateType: 'full', bypassed: between === 'task' };
    const { reports, prompt } = await run(
      [USER, node('ai', 'ai'), node('between', between, data), node('show', 'textOutput')],
      [edge('user', 'ai', config), edge('user', 'between', config), edge('between', 'show')],
    );
    expect(prompt).toMatch(expected);
    const shown = reports.find((report) => report.startsWith('show'));
    expect(shown).toBeDefined();
    for (const text of [prompt, shown]) expect(text).not.toMatch(/Ada|tea/);
  }
});

test.each([
  [{ enabled: false }, 'BLOCKED - Gate closed', 'void', 'blocking'],
  [{ enabled: true, gateType: 'full', tracks }, 'OPEN - Full context flowing', /Ada/, 'passing'],
  [
    { enabled: true, gateType: 'selective', tracks: { ...tracks, identity: false, tools: false } },
    'FILTERING - 2/4 tracks allowed',
    /Trip/,
    'filtering',
  ],
])('a gate with %j', async (data, report, shown, status) => {
  const gate = node('gate', 'contextGate', { ...data, throughputCount: 4 });
  const { canvas, reports } = await run(
    [USER, gate, node('show', 'textOutput')],
    [edge('user', 'gate'), edge('gate', 'show')],
  );
  expect(reports[1]).toBe(`gate completed: ${report}`);
  expect(reports[2]).toMatch(shown);
  expect(canvas.getNode('gate')!.data).toMatchObject({ status, throughputCount: 5 });
});

test.each<[string, Answer]>([
  ['an error status', json({ error: 'Overloaded' }, 500)],
  ['a failure told with status 200', json({ failed: true, error: 'Overloaded', processedTurns: [] })],
])('%s ends the model in an error, which flows on', async (_case, answer) => {
  answers.set('/api/chat', answer);
  const { reports } = await run([node('ai', 'ai'), node('show', 'textOutput')], [edge('ai', 'show')]);
  expect(reports).toEqual(['ai error: Overloaded', 'show updated: Overloaded']);
});

test('what a script once put out is not shown as new', async () => {
  const { reports } = await run(
    [node('script', 'codeNode', { runnerOutput: 'Old' }), node('show', 'textOutput')],
    [edge('script', 'show')],
  );
  expect(reports[1]).toBe('show updated: No input');
});

test('a graph with a circle runs in the order of its nodes', async () => {
  const { reports } = await run(
    [node('b', 'codeNode'), node('a', 'codeNode'), node('lone', 'memo')],
    [edge('a', 'b'), edge('b', 'a')],
  );
  expect(reports.map((report) => report.split(':')[0])).toEqual(['b bypassed', 'a bypassed', 'lone skipped']);
  expect(vi.mocked(console.error)).toHaveBeenCalledWith(expect.stringMatching(/^Cycle detected/));
});
