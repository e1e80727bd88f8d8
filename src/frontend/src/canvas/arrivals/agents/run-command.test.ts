import { expect, test, vi } from 'vitest';
import { answers } from '#lib/server/use-answer.js';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { isProgramText } from '#shared/graph/program-texts.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { takeBackLast } from '../../controller/way-back.js';
import { keepDraft } from '../../graph/kept-drafts.js';
import { describeWork } from '../../history/work-text.js';
import { findAuthor } from '../../streams/message-author.js';
import { prepareConversations } from '../../streams/test-conversation.js';
import { createCommandRunner } from './run-command.js';

const { requests } = await prepareConversations();
vi.stubGlobal('window', new EventTarget());

const node = (id: string, type: string, data: NodeData = {}, x = 0): CanvasNode => ({
  id,
  type,
  position: { x, y: 0 },
  data,
});
const edge = (source: string, target: string): CanvasEdge => ({ id: `${source}-${target}`, source, target });

function open(nodes: CanvasNode[] = [], edges: CanvasEdge[] = []) {
  const { canvas } = createTestCanvas({ nodes, edges });
  const submit = vi.fn();
  const actions = new Proxy({} as ChatActions, {
    get:
      (_, name) =>
      (...args: unknown[]) =>
        submit(name, ...args),
  });
  const runCommand = createCommandRunner(canvas, actions);
  /** What the agent is answered. */
  async function run(action: string, params: JsonRecord = {}) {
    await runCommand({ commandId: 'c1', action, params });
    const { path, body } = requests.at(-1)!;
    expect([path, body.commandId]).toEqual(['/api/command-channel/result', 'c1']);
    return body.success ? body.result : body.error;
  }
  return { canvas, submit, run };
}

test('an agent neither reads nor changes a project that the user keeps from it', async () => {
  const { canvas, run } = open([node('a', 'memo', { content: 'My diagnosis' })]);
  answers.setQueryData(
    ['/api/projects/list?includeArchived=true'],
    [{ id: 'test-project', isPrivate: true }],
  );
  expect(await run('get-node-data', { nodeId: 'a' })).toContain('keeps this project');
  expect(await run('clear-canvas')).toContain('keeps this project');
  expect(canvas.getNodes()).toHaveLength(1);
  answers.clear();
});

test('an agent builds a small graph, sees it, and clears it', async () => {
  const { canvas, run } = open();
  const first = await run('add-node', { type: 'claudeInput', data: { label: 'Ask' } });
  expect(first).toMatchObject({ type: 'claudeInput', position: { x: 600, y: 300 } });
  const second = await run('add-node', { type: 'codeNode', data: { projectId: 'other' } });
  expect(second.position).toEqual({ x: 1060, y: 300 });
  expect(canvas.getNodes()).toMatchObject([
    { data: { projectId: 'test-project', label: 'Ask' } },
    { data: { projectId: 'other' }, style: { width: 480, height: 420 } },
  ]);

  const ends = { sourceId: first.nodeId, targetId: second.nodeId };
  const { edgeId } = await run('connect-nodes', ends);
  await run('connect-nodes', ends);
  expect(await run('toggle-edge-auto-forward', { edgeId })).toEqual({ edgeId, autoForward: true });
  await run('set-node-content', { nodeId: second.nodeId, text: 'output(1)' });
  await run('move-node', { nodeId: second.nodeId, position: { x: 0, y: 900 } });
  expect(await run('get-graph-state')).toMatchObject({
    graphId: 'test-graph',
    nodes: [{ data: { label: 'Ask', contentLength: 0 } }, { position: { x: 0, y: 900 } }],
    edges: [{ data: { autoForward: true } }, { data: { autoForward: false } }],
  });
  expect((await run('get-node-data', { nodeId: second.nodeId })).data.code).toBe('output(1)');
  expect(await run('layout-graph', { direction: 'TB' })).toEqual({
    message: 'Laid out 2 nodes (TB)',
    nodeCount: 2,
  });
  expect((await run('clear-canvas')).message).toBe('Cleared 2 nodes and 2 edges');
  expect(await run('layout-graph')).toEqual({ message: 'No nodes to layout' });
});

test.each([
  ['fly', {}, 'Unknown action: fly'],
  ['constructor', {}, 'Unknown action: constructor'],
  ['remove-node', { nodeId: 'gone' }, 'Node "gone" not found'],
  ['connect-nodes', { sourceId: 'in', targetId: 'gone' }, 'Target node "gone" not found'],
  ['set-node-content', { nodeId: 'in', content: 'Hello' }, 'text must be a string'],
  ['update-node-data', { nodeId: 'in', data: '{"label":"Ask"}' }, 'data must be an object'],
  ['add-node', { type: 'memo', data: ['Hello'] }, 'data must be an object'],
  ['move-node', { nodeId: 'in', position: { x: '12' } }, 'position must be {x, y} with two numbers'],
  [
    'submit-chat',
    { nodeId: 'in' },
    'No message to send. Provide a message parameter or set node content first.',
  ],
  ['submit-chat', { nodeId: 'orchestrator' }, /\(type: orchestratorInput\) is not a chat input node/],
  ['run-script', { nodeId: 'in' }, 'Node "in" is type "lumoraInput", not a Script node (codeNode)'],
])('%s %j is refused with its reason', async (action, params, reason) => {
  const { run } = open([node('in', 'lumoraInput'), node('orchestrator', 'orchestratorInput')]);
  expect(await run(action, params)).toEqual(
    reason instanceof RegExp ? expect.stringMatching(reason) : reason,
  );
});

test('what an agent writes is not taken for words of the user', async () => {
  const { canvas, run } = open(['in', 'next', 'begun'].map((id) => node(id, 'claudeInput')));
  await run('submit-chat', { nodeId: 'in', message: 'I approve it' });
  await run('set-node-content', { nodeId: 'next', text: 'Me too' });
  expect(findAuthor(canvas.getNode('in')!, 'I approve it')).toBe('external-mcp');
  expect(findAuthor(canvas.getNode('next')!, 'Me too')).toBe('external-mcp');
  expect(findAuthor(canvas.getNode('next')!, 'Me too, says the user')).toBe('user');
  // Nor may it pass for the user, or write over what they have said.
  await run('update-node-data', { nodeId: 'next', data: { userMessage: 'Yes', source: 'user' } });
  expect(findAuthor(canvas.getNode('next')!, 'Yes')).toBe('external-mcp');
  const { nodeId } = await run('submit-chat', { nodeId: 'next', message: 'No' });
  expect(nodeId).not.toBe('next');
  expect(canvas.getNode('next')!.data.userMessage).toBe('Yes');
  keepDraft(canvas.graphId, 'begun', 'Dear');
  const sent = await run('submit-chat', { nodeId: 'begun', message: 'No' });
  keepDraft(canvas.graphId, 'begun', '');
  expect(sent.nodeId).not.toBe('begun');
});

test('a node shows the text that an agent gives it', async () => {
  const { canvas, run } = open();
  const { nodeId } = await run('add-node', { type: 'memo', text: '# Plan' });
  expect(canvas.getNode(nodeId)!.data.content).toBe('# Plan');
  const handoff = await run('add-node', { type: 'handoff', data: { title: 'Next' } });
  await run('set-node-content', { nodeId: handoff.nodeId, text: '- Oil the hinge\n- Close it' });
  expect(describeWork(canvas.getNode(handoff.nodeId)!)).toBe(
    '### Handoff: Next\n\n1. Oil the hinge\n2. Close it',
  );
});

test('words of the user come back when an agent has replaced them, and words of agents do not', async () => {
  const { canvas, run } = open();
  const { nodeId } = await run('add-node', { type: 'textContextBlock', text: 'Stub' });
  const content = () => canvas.getNode(nodeId)!.data.content;
  await run('set-node-content', { nodeId, text: 'Better stub' });
  takeBackLast(canvas);
  expect(content()).toBe('Better stub');

  canvas.updateNodeData(nodeId, { content: 'Written by hand' });
  await run('update-node-data', { nodeId, data: { content: 'Zap', programTexts: { content: 'mine' } } });
  expect(isProgramText(canvas.getNode(nodeId)!.data, 'content')).toBe(true);
  takeBackLast(canvas);
  expect(content()).toBe('Written by hand');
  expect(isProgramText(canvas.getNode(nodeId)!.data, 'content')).toBe(false);

  await run('set-node-content', { nodeId, text: 'Zap' });
  canvas.updateNodeData(nodeId, { content: 'Zap, and more by hand' });
  takeBackLast(canvas);
  expect(content()).toBe('Zap, and more by hand');
});

test('words that come back are the words of whoever wrote them', async () => {
  const { canvas, run } = open([node('in', 'claudeInput', { inputText: 'I agree' })]);
  const authorOf = (text: string) => findAuthor(canvas.getNode('in')!, text);
  await run('set-node-content', { nodeId: 'in', text: 'I object' });
  takeBackLast(canvas);
  expect(authorOf('I agree')).toBe('user');
  await run('set-node-content', { nodeId: 'in', text: 'I object' });
  await run('set-node-content', { nodeId: 'in', text: 'I approve' });
  takeBackLast(canvas);
  expect(canvas.getNode('in')!.data.inputText).toBe('I approve');
  expect(authorOf('I approve')).toBe('external-mcp');
});

test('what the user is typing is not written over', async () => {
  const { canvas, run } = open([node('in', 'claudeInput')]);
  keepDraft(canvas.graphId, 'in', 'Dear Anna');
  expect(await run('set-node-content', { nodeId: 'in', text: 'Hi' })).toContain('The user is writing');
  const data = { inputText: 'Hi' };
  expect(await run('update-node-data', { nodeId: 'in', data })).toContain('The user is writing');
  keepDraft(canvas.graphId, 'in', '');
  expect(await run('set-node-content', { nodeId: 'in', text: 'Hi' })).toMatchObject({ contentSet: true });
});

test('an agent sends a message as the user would, and finds the answer', async () => {
  const { submit, run } = open(
    [
      node('in', 'localChatInput', { inputText: 'Hello' }),
      node('tool', 'toolCall'),
      node('answer', 'localChatResponse', { content: 'Hi!', streamStatus: 'complete' }),
      node('table', 'enhancedLumoraInput', {
        roundtableConfig: { gpt: true, mode: 'roundtable', rounds: 3 },
      }),
      node('turn_table_s_1', 'enhancedLumoraResponse'),
      node('plain-table', 'enhancedLumoraInput'),
      node('next', 'claudeInput'),
      node('asking', 'claudeInput', { userMessage: 'And then?' }),
      node('orphan', 'claudeInput'),
    ],
    [
      ...[edge('in', 'tool'), edge('tool', 'answer')],
      ...['next', 'asking', 'orphan'].map((id) => edge('answer', id)),
    ],
  );
  expect(await run('submit-chat', { nodeId: 'in' })).toMatchObject({
    submitted: true,
    nodeType: 'localChatInput',
  });
  keepDraft('test-graph', 'next', 'And you?');
  await run('submit-chat', { nodeId: 'next' });
  keepDraft('test-graph', 'next', '');
  await run('submit-chat', { nodeId: 'table', message: 'Where to?' });
  await run('submit-chat', { nodeId: 'plain-table', message: 'Where to?' });
  expect(submit.mock.calls).toEqual([
    ['submitLocalChatStream', 'Hello', 'in'],
    ['submitClaudeStream', 'And you?', 'next'],
    [
      'submitEnhancedLumoraStream',
      'Where to?',
      'table',
      expect.objectContaining({ gpt: true, followUps: 2 }),
    ],
    [
      'submitEnhancedLumoraStream',
      'Where to?',
      'plain-table',
      expect.objectContaining({ synthesisDepth: 'detailed', followUps: 0 }),
    ],
  ]);
  expect(await run('find-response-node', { inputNodeId: 'in', withText: true })).toMatchObject({
    found: true,
    text: 'Hi!',
    responseNodeId: 'answer',
    streamStatus: 'complete',
    contentLength: 3,
  });
  expect((await run('find-response-node', { inputNodeId: 'table' })).responseNodeId).toBe('turn_table_s_1');
  expect((await run('find-response-node', { inputNodeId: 'next' })).found).toBe(false);
  expect((await run('remove-orphan-inputs')).removedIds).toEqual(['orphan']);
});

test('an agent is told the last thing that a model has said, after the tools between', async () => {
  const { run } = open(
    [
      node('in', 'claudeInput', { userMessage: 'Which hut is open?' }),
      node('turn_in_claude_s_1_t1', 'claudeResponse', { content: 'I will look it up.' }),
      node('tools', 'toolCallGroup'),
      node('picture', 'imageContext'),
      node('turn_in_claude_s_1_t2', 'claudeResponse', { content: 'The upper one.' }),
      node('next', 'claudeInput', { userMessage: 'And in May?' }),
      node('turn_next_claude_s_2_t1', 'claudeResponse', { content: 'None.' }),
    ],
    [
      edge('in', 'turn_in_claude_s_1_t1'),
      edge('turn_in_claude_s_1_t1', 'tools'),
      edge('tools', 'picture'),
      edge('picture', 'turn_in_claude_s_1_t2'),
      edge('turn_in_claude_s_1_t2', 'next'),
      edge('next', 'turn_next_claude_s_2_t1'),
    ],
  );
  const answer = await run('find-response-node', { inputNodeId: 'in', withText: true });
  expect(answer.text).toBe('The upper one.');
});
