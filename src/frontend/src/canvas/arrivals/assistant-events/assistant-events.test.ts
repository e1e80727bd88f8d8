/*
 * Runs the handlers of the assistant's events on a test canvas without a browser. A bare event
 * target takes the place of `window`, and the functions that would start a chat only write down
 * what they were asked to send. Every test opens a fresh canvas with the node `known`, while the
 * answers, requests and stored values of the server side belong to the whole file. What counts is
 * therefore the list of sendings, the toasts and the data left in the nodes.
 */
import { expect, test, vi } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { relayCanvasChange } from '../../../lumora/chat/conversation/relay-canvas-change.js';
import type { ChatActions } from '../../actions/chat-actions.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { json } from '../../streams/test-chat-server.js';
import { prepareConversations } from '../../streams/test-conversation.js';
import { addNote, moveNode } from './node-changes.js';
import { addOrchestratorInput, fanOut } from './orchestrator.js';
import { fireRoundtable, spawnRoundtable } from './roundtables.js';

const { answers, requests, stored } = await prepareConversations();
const page = new EventTarget();
// The handlers look up `window` when they run, so events they send can be heard on `page`, and
// events sent there reach whoever listens.
vi.stubGlobal('window', page);

/**
 * Each canvas starts from this same object, and a later test compares by identity, so adding
 * another node must not replace it.
 */
const KNOWN: CanvasNode = { id: 'known', type: 'orchestratorInput', position: { x: 0, y: 0 }, data: {} };

function open() {
  const { canvas, toasts } = createTestCanvas({ nodes: [KNOWN] });
  const sent: string[] = [];
  // Makes one recorder per provider. A sending becomes one line, such as `gpt Hi known`; a model
  // is added as JSON, hence the quotes in `local Hi known "tiny.gguf"`, and left out when there is
  // none.
  const note =
    (name: string) =>
    (message: string, id: string, model?: unknown): void => {
      sent.push([name, message, id, ...(model ? [JSON.stringify(model)] : [])].join(' '));
    };
  // Only these four exist behind the cast. A handler that calls another action fails here with a
  // TypeError.
  const actions = {
    submitClaudeStream: note('claude'),
    submitGPTStream: note('gpt'),
    submitLocalChatStream: note('local'),
    submitEnhancedLumoraStream: note('roundtable'),
  } as unknown as ChatActions;
  return { canvas, toasts, sent, actions };
}

const NO_LOCAL = 'skipped: local (no local model in settings)';

// Each row gives the providers, the settings, the toast and the expected sendings. A provider
// named twice is sent to twice, an unknown one is skipped without stopping the others, and an
// empty local model counts as none.
test.each([
  [['gpt', 'gpt'], {}, 'Fanned out to gpt, gpt', ['gpt Hi known', 'gpt Hi known']],
  [
    ['claude', 'foo'],
    {},
    'Fan-out: 1/2 dispatched — skipped: foo (no handler registered)',
    ['claude Hi known'],
  ],
  [['local'], { localBaseModel: 'tiny.gguf' }, 'Fanned out to local', ['local Hi known "tiny.gguf"']],
  [['local'], { localBaseModel: '' }, `Fan-out: 0/1 dispatched — ${NO_LOCAL}`, []],
])('one message goes to %j', async (providers, settings, toast, expected) => {
  answers.set('/api/settings', json(settings));
  const { canvas, toasts, sent, actions } = open();
  // The node already holds the text that is sent, and the expected label is "Sent by Lumora".
  // Where the text differs, as in the test on the user's own words, it is "Sent by you".
  canvas.updateNodeData('known', { userMessage: 'Hi' });
  await fanOut(canvas, actions, { nodeId: 'known', content: 'Hi', providers });
  expect(sent).toEqual(expected);
  expect(toasts).toEqual([toast]);
  // One successful sending is enough for the node to be processing. With none it stays ready under
  // its usual label, so the user can try again.
  const state = expected.length > 0 ? ['processing', 'Sent by Lumora'] : ['ready', 'Orchestrator Input'];
  const { interactionState, label } = canvas.getNode('known')!.data;
  expect([interactionState, label]).toEqual(state);
});

test('a message that is sent again goes only to those that have not answered it', async () => {
  // An earlier answer to `known`. Its turn id carries the id of the asking node and the name of
  // the provider, and only its status differs between the two.
  const answer = (id: string, name: string, streamStatus: 'complete' | 'error') => ({
    ...{ id, type: `${name}Response`, position: { x: 0, y: 400 } },
    data: { content: 'Oak', streamStatus, turnId: `turn_known_${name}_s_abcd` },
  });
  const { canvas, sent, actions, toasts } = open();
  canvas.setNodes(([known]) => [
    { ...known!, data: { userMessage: 'Which beams?', error: 'Too large', source: 'user' } },
    answer('a1', 'claude', 'complete'),
    answer('a2', 'gpt', 'error'),
  ]);
  // The answers hang on the message by connections, as they would after a real sending.
  canvas.setEdges(() => ['a1', 'a2'].map((target) => ({ id: target, source: 'known', target })));
  const send = (content: string, ...providers: string[]) =>
    fanOut(canvas, actions, { nodeId: 'known', content, providers });
  await send('Which beams?', 'claude', 'gpt');
  // `splice(0)` empties the list while reading it, so the next expectation sees only later
  // sendings. Claude has a complete answer and is left alone; the failed one of GPT is asked for
  // again.
  expect(sent.splice(0)).toEqual(['gpt Which beams? known']);
  // Nobody is left to ask, so nothing goes out, and the node ends as sent instead of waiting for
  // an answer that will not come.
  await send('Which beams?', 'claude');
  expect([sent, canvas.getNode('known')!.data.interactionState]).toEqual([[], 'sent']);
  // A new text makes the old answers void: both are asked, also the one that had completed.
  await send('Which tiles?', 'claude', 'gpt');
  expect(sent).toEqual(['claude Which tiles? known', 'gpt Which tiles? known']);
  // One toast for each call, even for the one that sent nothing.
  expect(toasts).toHaveLength(3);
});

test('what the user writes in the place of the assistant is their own', async () => {
  const { canvas, actions } = open();
  canvas.updateNodeData('known', { userMessage: 'Hi', source: 'lumora-orchestrator' });
  // The text is not the one the assistant left in the node, so both source and label have to
  // change hands.
  await fanOut(canvas, actions, { nodeId: 'known', content: 'I am allergic to walnuts', providers: ['gpt'] });
  expect(canvas.getNode('known')!.data).toMatchObject({ source: 'user', label: 'Sent by you' });
});

// The first id is free and is kept. The second has characters that are not accepted and the third
// is taken, so both are replaced by `orch-` and six random characters.
test.each(['orch-1', 'orch 1!', 'known'])(
  'a message of the assistant named %j gets a node of its own',
  async (nodeId) => {
    const { canvas } = open();
    const submitted = vi.fn();
    const listen = (event: Event) => submitted((event as CustomEvent).detail);
    // The target is shared by all tests, so the listener is taken off again before the next case.
    page.addEventListener('kestrelbay:orchestrator-input-submit', listen);
    await addOrchestratorInput(canvas, { nodeId, content: 'Hi', providers: ['gpt'] });
    page.removeEventListener('kestrelbay:orchestrator-input-submit', listen);

    const [known, added] = canvas.getNodes();
    expect(known).toBe(KNOWN);
    expect(added!.id).toEqual(nodeId === 'orch-1' ? nodeId : expect.stringMatching(/^orch-.{6}$/));
    // The thread is made up along the way, so it is read from the node; the event has to carry the
    // same one.
    const { threadId } = added!.data;
    const source = 'lumora-orchestrator';
    expect(submitted).toHaveBeenCalledWith({
      nodeId: added!.id,
      content: 'Hi',
      providers: ['gpt'],
      source,
      threadId,
    });
    expect(stored.get('kestrelbay-orchestrator-created')).toBe('true');
  },
);

test('a roundtable of the assistant waits until it is fired', () => {
  const { canvas, sent, actions } = open();
  const detail = { nodeId: 'known', content: 'Where to?', providers: ['gpt', 'local', 'claude'] };
  // Both refusals come before anything is added, so the node at index 1 below is that of the valid
  // call.
  expect(() => spawnRoundtable(canvas, { ...detail, providers: ['gpt'] })).toThrow('two models');
  expect(() => spawnRoundtable(canvas, { ...detail, content: ' ' })).toThrow('a text');

  // The id `known` is taken, so the roundtable gets one of its own. Providers become switches:
  // those named are true, and `gemini` and `grok` are false.
  spawnRoundtable(canvas, detail);
  const added = canvas.getNodes()[1]!;
  expect(added).toMatchObject({
    id: expect.stringMatching(/^rt-.{6}$/),
    type: 'enhancedLumoraInput',
    data: {
      userMessage: 'Where to?',
      interactionState: 'ready',
      roundtableConfig: { gpt: true, claude: true, gemini: false, grok: false, synthesisDepth: 'basic' },
    },
  });
  expect(sent).toEqual([]);
  fireRoundtable(canvas, actions, { nodeId: added.id });
  // The recorder appends the configuration as JSON, which is where `"followUps":0` is looked for.
  expect(sent).toEqual([expect.stringMatching(/^roundtable Where to\? rt-.{6} .*"followUps":0/)]);
});

test('a note without a place, or a node moved nowhere, stays where it can be seen', () => {
  const { canvas } = open();
  // Each coordinate falls back by itself: the missing x becomes 400, the middle of the view on the
  // test canvas, and 70 is kept. For the moved node, NaN leaves x at its old 0.
  addNote(canvas, { nodeId: 'note-1', content: 'Read this first', x: null, y: 70 });
  moveNode(canvas, { nodeId: 'known', x: Number.NaN, y: 10 });
  expect(canvas.getNodes()).toMatchObject([
    { id: 'known', position: { x: 0, y: 10 } },
    { type: 'textContextBlock', position: { x: 400, y: 70 }, data: { content: 'Read this first' } },
  ]);
});

test('the server hears what came of a change, also when there is no canvas', async () => {
  const change = { type: 'lumora-canvas-remove', nodeId: 'known', graphId: 'trip' } as const;
  // Nobody listens yet, so the relay itself has to report that the change was not applied.
  await relayCanvasChange({ ...change, changeId: 'c1' });
  // Answers with a promise, as a change may take time, and says yes only if node and graph both
  // came through in the event.
  const remove = (event: Event) => {
    const { respondWith, ...detail } = (event as CustomEvent).detail;
    respondWith(Promise.resolve({ applied: detail.nodeId === 'known' && detail.graphId === 'trip' }));
  };
  page.addEventListener('kestrelbay:lumora-canvas-remove', remove, { once: true });
  await relayCanvasChange({ ...change, changeId: 'c2' });
  expect(requests).toMatchObject([
    {
      path: '/api/lumora-global/canvas-changes/c1',
      body: { applied: false, reason: expect.stringContaining('left the canvas') },
    },
    { path: '/api/lumora-global/canvas-changes/c2', body: { applied: true } },
  ]);
});
