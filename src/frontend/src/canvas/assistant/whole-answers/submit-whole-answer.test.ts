/*
 * Runs whole submissions against a test server and checks what they leave on the canvas. A test
 * sets the answers of the routes it needs, sends one fixed message from the node "in" and compares
 * the nodes, edges, labels and toasts that result. Together the cases cover plain answers,
 * hand-overs to another model, notices, circles, failures and the profile interview.
 */
import { expect, test } from 'vitest';
import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { createChatActions } from '../../actions/create-chat-actions.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { CUT_OFF } from '../../streams/stream-notices.js';
import { type Answer, json, stream } from '../../streams/test-chat-server.js';
import { done, prepareConversations, said } from '../../streams/test-conversation.js';

const { answers, bodyOf, requests } = await prepareConversations();

/**
 * Position and height are given because the answer is laid out below this node.
 */
const node = (id: string, type: string, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x: 100, y: 50 },
  height: 255,
  data,
});
const edge = (source: string, target: string): CanvasEdge => ({ id: `${source}-${target}`, source, target });
const text = (content: string, type = 'assistantText') => ({ type, content });
const call = (toolName: string) => ({
  type: 'toolCall',
  toolName,
  toolArgs: {},
  toolResult: 1,
  status: 'success',
});
/**
 * The model named here differs from those in the answer sources, which shows whose name ends up in
 * the metrics.
 */
const reply = (...processedTurns: object[]) => json({ processedTurns, context: { model: 'the-model' } });

/**
 * Waits for the turns to end, which includes a hand-over, as that is a turn of its own. New nodes
 * are appended to the list, so whatever follows the given ones was added by the answer.
 */
async function send(
  action: 'submitClaude' | 'submitGemini',
  nodes: CanvasNode[] = [node('in', 'claudeInput')],
  edges: CanvasEdge[] = [],
) {
  const { canvas, toasts, untilTurnsEnd } = createTestCanvas({ nodes, edges });
  createChatActions(canvas)[action]('What did we plan for the long weekend?', 'in');
  await untilTurnsEnd();
  return { canvas, toasts, input: canvas.getNode('in')!, added: canvas.getNodes().slice(nodes.length) };
}

// The message has 38 characters. The first 30 end with the space after "long", which is why a
// space stands before the dots.
test.each([
  ['submitClaude', 'claude', 'Claude:', 'Mixed - 3 tools', 'You: What did we plan for the long ...'],
  ['submitGemini', 'gemini', 'Gemini:', 'Tool Group (3 calls)', 'Message sent'],
] as const)('%s lays a whole answer out below the message', async (action, name, label, tools, sentLabel) => {
  answers.set(
    `/api/${name}-chat`,
    reply(text('Let me look.'), call('a'), call('b'), call('c'), text('Hiking.')),
  );
  const { canvas, input, added } = await send(action);
  expect(input.data).toMatchObject({
    interactionState: 'sent',
    label: sentLabel,
    contextMetrics: { messageCount: 1, modelName: 'the-model' },
  });
  expect(added).toMatchObject([
    { type: `${name}Response`, data: { label, content: 'Let me look.' } },
    { type: 'toolCallGroup', data: { label: tools, successCount: 3, toolCalls: [{}, {}, {}] } },
    { type: `${name}Response`, data: { label, content: 'Hiking.' } },
    { type: `${name}Input`, data: { label: 'Your turn...' } },
  ]);
  // The steps may not climb: sorting a copy by height must leave the order as it was.
  const tops = added.map(({ position }) => position.y);
  expect(tops).toEqual(tops.toSorted((a, b) => a - b));
  // The first added node hangs on "in", each later one on the node before it.
  expect(canvas.getEdges().map(({ source, target }) => [source, target])).toEqual(
    added.map(({ id }, index) => [added[index - 1]?.id ?? 'in', id]),
  );
});

// Nothing of Claude's answer is added to the canvas here. Its text arrives as the last message of
// the GPT request, and the two new nodes belong to GPT.
test('an answer goes straight on to the next model, and is shown there', async () => {
  answers.set('/api/claude-chat', reply(call('a'), text('Pack light.')));
  answers.set('/api/gpt-chat/stream', stream(said('Agreed.'), done('Agreed.')));
  const nodes = [node('in', 'claudeInput'), node('next', 'gptInput')];
  const { input, added } = await send('submitClaude', nodes, [edge('in', 'next')]);
  expect(input.data.label).toBe('Sent to GPT →');
  expect(bodyOf('/api/gpt-chat/stream').messages.at(-1).content).toMatch(/Pack light\.$/);
  expect(added.map(({ type }) => type)).toEqual(['gptResponse', 'gptInput']);
});

// Two ways for a hand-over not to happen although an edge leads on: geminiInput is not in Claude's
// list, and a tool call alone yields no text. Such a call still counts as an answer, since it has
// no content field that could be empty.
test.each([
  ['a model that cannot take it', 'geminiInput', text('Pack light.'), 'claudeResponse'],
  ['nothing to say', 'gptInput', call('a'), 'toolCallGroup'],
])('with %s the answer is shown', async (_case, type, turn, shown) => {
  answers.set('/api/claude-chat', reply(turn));
  const { input, added } = await send(
    'submitClaude',
    [node('in', 'claudeInput'), node('next', type)],
    [edge('in', 'next')],
  );
  expect(added.map(({ type }) => type)).toEqual([shown, 'claudeInput']);
  // By it, memory and canvas find each other.
  const { turnId } = bodyOf('/api/claude-chat');
  expect([input.data.turnIds, added[0]!.data.turnId]).toEqual([[turnId], turnId]);
});

// No turns at all would count as silence, but a notice other than the silent one prevents that.
// The layout then adds an empty text node to carry the notice, and the remark about the cut
// follows after a blank line.
test('what there is to tell of an answer stands in its place, and is no word of the model', async () => {
  const notice = 'Some tools were left out.';
  answers.set('/api/claude-chat', json({ processedTurns: [], notice, truncated: true, context: {} }));
  const { added } = await send('submitClaude');
  expect(added).toMatchObject([
    { type: 'claudeResponse', data: { content: '', notice: `${notice}\n\n${CUT_OFF}` } },
    { type: 'claudeInput' },
  ]);
});

test('nodes in a circle do not send for ever', async () => {
  answers.set('/api/claude-chat', reply(text('Your turn!')));
  const nodes = [node('in', 'claudeInput'), node('next', 'claudeInput')];
  const { added } = await send('submitClaude', nodes, [edge('in', 'next'), edge('next', 'in')]);
  // The first request comes from "in", the second from "next". From there the edge leads back to
  // "in", which the text has already passed, so the second answer is shown.
  expect(requests).toHaveLength(2);
  expect(added.map(({ type }) => type)).toEqual(['claudeResponse', 'claudeInput']);
});

// The first three cases are told by a reply and get the refusal prefix, although two of them come
// with status 200. In the last one no reply arrives, so the source describes the failure in its
// own words.
test.each<[string, 'submitClaude' | 'submitGemini', Answer, string, string]>([
  [
    'a refusal',
    'submitClaude',
    json({ error: 'Anthropic API key required' }, 400),
    'Claude Error: Anthropic API key required',
    'Claude Error - Try Again',
  ],
  [
    'a failure told with status 200',
    'submitGemini',
    json({ failed: true, error: 'Overloaded', processedTurns: [] }),
    'Gemini Error: Overloaded',
    'Error - Ready to try again',
  ],
  [
    'silence',
    'submitGemini',
    reply(text('')),
    `Gemini Error: ${SILENT_ANSWER}`,
    'Error - Ready to try again',
  ],
  [
    'a lost connection',
    'submitClaude',
    (reply) => reply.destroy(),
    'Failed to connect to Claude. Please try again.',
    'Claude Error - Try Again',
  ],
])('%s leaves the input node ready to try again', async (_case, action, answer, toast, label) => {
  // Cutting six letters off submitClaude leaves Claude, and so the route /api/claude-chat.
  answers.set(`/api/${action.slice(6).toLowerCase()}-chat`, answer);
  const { toasts, input, added } = await send(action);
  expect(toasts).toEqual([toast]);
  expect(input.data).toMatchObject({ interactionState: 'ready', label, error: expect.any(String) });
  expect(added).toEqual([]);
});

// Two answers in a row: Claude's text is handed on to the assistant's input, and the wizard node
// connected there makes that second request an interview.
test('the assistant interviews the user for a profile, which shows what it has learned', async () => {
  answers.set('/api/claude-chat', reply(text('Ask me about my work.')));
  answers.set('/api/chat', reply(text('Hm.', 'thought'), call('profile-guided-apply'), text('Thanks!')));
  // The refusal makes the refresh fall back on the export route.
  answers.set('/api/profile', json({ error: 'No canonical profile saved' }, 404));
  answers.set('/api/export-profile', json({ kestrelbAY_profile: { core_profile: { name: 'Ada' } } }));
  // The wizard is found by its label, whatever the capitals or the emoji, and being bypassed does
  // not change that.
  const nodes = [
    node('in', 'claudeInput'),
    node('wizard', 'textOutput', { label: '🧭 Profile Wizard', bypassed: true }),
    node('profile', 'profileContext'),
    node('next', 'lumoraInput'),
  ];
  const { canvas, added } = await send('submitClaude', nodes, [edge('in', 'next'), edge('wizard', 'next')]);
  // The prompt is put in front of the history, so it has to be the first message.
  const [prompt, ...history] = bodyOf('/api/chat').messages;
  expect(prompt).toEqual({ role: 'system', content: expect.stringMatching(/^You are the Profile Wizard/) });
  expect(history.at(-1).content).toMatch(/Ask me about my work\.$/);
  expect(canvas.getNode('profile')!.data).toMatchObject({
    status: 'loaded',
    profile: { core_profile: { name: 'Ada' } },
  });
  expect(added.map(({ data }) => data.label)).toEqual([
    'Thinking:',
    'Mixed - 1 tool',
    'Chat:',
    'Your turn...',
  ]);
});
