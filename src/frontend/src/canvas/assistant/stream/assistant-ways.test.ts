/*
 * Plays whole turns against a test chat server and checks what they leave on the canvas, in the
 * requests and in the toasts. A test sets the server's answer for a path before it sends, since
 * the turn asks for it at once. The helper `send` builds a canvas, submits one message and waits
 * until the turn has ended, so that the expectations see the final state. Tests that act in the
 * middle of a turn, or take up one that was left open, build their canvas themselves.
 */
import { expect, test, vi } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { createChatActions } from '../../actions/create-chat-actions.js';
import { fetchLostAnswers } from '../../actions/lost-answers.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { INPUT_NODE_SIZE } from '../../layout/node-size.js';
import { INPUT_KINDS } from '../../nodes/chat/input/input-kinds.js';
import { CUT_OFF } from '../../streams/stream-notices.js';
import { type Answer, json, stream, write } from '../../streams/test-chat-server.js';
import {
  done,
  finished,
  isColumn,
  prepareConversations,
  said,
  started,
} from '../../streams/test-conversation.js';

const PATH = '/api/chat/stream';
const { answers, requests, bodyOf } = await prepareConversations();

const node = (id: string, type: string, data: NodeData = {}, x = 0, y = 0): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data,
});
const INPUT = node('in', 'lumoraInput', { threadId: 'thread-1' }, 1000, 50);
/**
 * The three counts 20, 800 and 80 add up to the 900 that the first test expects as
 * `actualInputTokens`.
 */
const usage: ChatStreamEvent = {
  type: 'usage',
  provider: 'anthropic',
  model: 'claude-sonnet-5',
  inputTokens: 20,
  outputTokens: 80,
  cacheReadTokens: 800,
  cacheCreationTokens: 80,
  timestamp: '2026-03-14T09:00:00Z',
};

/**
 * The mapping makes `get_weather` a tool with a node of the user's own kind, whose type is then
 * `customNode-weather`. Tools with other names get the common nodes.
 */
const WEATHER: CustomNodeDefinition = {
  id: 'weather',
  name: 'Weather',
  version: '1.0.0',
  description: '',
  path: '',
  type: 'output',
  toolMapping: { get_weather: true },
};

/** Sends from the last of the nodes, to which all others lead. */
async function send(message: string, before: CanvasNode[] = []) {
  // Each edge borrows the id of the node it starts from, which is unique as long as the nodes are.
  const edges = before.map(({ id }) => ({ id, source: id, target: 'in' }));
  const { canvas, store, toasts, untilTurnsEnd } = createTestCanvas({ nodes: [...before, INPUT], edges });
  store.setState({ customNodes: [WEATHER] });
  createChatActions(canvas).submitLumoraInput(message, 'in');
  await untilTurnsEnd();
  // The canvas keeps its nodes in the order in which they came. After those given in `before`
  // comes the input node, and what follows it was added by the turn.
  const [input, ...added] = canvas.getNodes().slice(before.length);
  return { canvas, toasts, input: input!, added };
}

test('the assistant answers in a column, with its tools and the next message at its end', async () => {
  // The events cover the odd cases together. `t2` starts twice and must give one node, `t3` fails,
  // `t4` never gets a result, and `t5` has a result without a start.
  answers.set(
    PATH,
    stream(
      usage,
      said('Let me look.'),
      started('t1', 'write_file_content'),
      finished('t1', 'write_file_content'),
      started('t2', 'get_weather'),
      started('t2', 'get_weather'),
      finished('t2', 'get_weather', 'Rain'),
      started('t3', 'fs-read'),
      started('t4', 'fs-read'),
      finished('t3', 'fs-read', 'lost', 'error'),
      finished('t5', 'render_svg', { success: true, svg: '<svg/>', title: 'Map' }),
      said('All done.'),
      done('All done.'),
    ),
  );
  const { canvas, input, added } = await send('Plan a trip');
  expect(input.data).toMatchObject({
    userMessage: 'Plan a trip',
    interactionState: 'sent',
    label: 'Sent to Lumora',
    // All of it takes room in the model's window.
    actualInputTokens: 900,
  });
  const answer = { type: 'lumoraResponse', style: { width: TALK_WIDTH } };
  // `t3` and `t4` follow each other and share one group. `t4` was still open when the turn ended,
  // so it becomes `unknown` and is not counted as an error, which leaves `errorCount` at 1. Of
  // `t5` only the drawing is shown.
  expect(added).toMatchObject([
    {
      ...answer,
      data: { content: 'Let me look.', streamStatus: 'complete', model: 'claude-sonnet-5' },
    },
    {
      type: 'toolCall',
      data: { label: 'Tool: write_file_content', status: 'success' },
    },
    {
      type: 'customNode-weather',
      data: { label: 'Custom: Weather', toolResult: 'Rain', status: 'success' },
    },
    {
      type: 'toolCallGroup',
      data: {
        label: 'Tools (2)',
        streamActive: false,
        errorCount: 1,
        toolCalls: [{ status: 'error' }, { status: 'unknown' }],
      },
    },
    { type: 'svgDisplay' },
    { ...answer, data: { content: 'All done.' } },
    {
      type: 'lumoraInput',
      ...INPUT_NODE_SIZE,
      data: { threadId: 'thread-1' },
    },
  ]);
  expect(isColumn([input, ...added])).toBe(true);
  // The edges form a single chain: the first added node hangs from `in`, and each later one from
  // the node added just before it.
  expect(canvas.getEdges().map(({ source, target }) => [source, target])).toEqual(
    added.map(({ id }, index) => [added[index - 1]?.id ?? 'in', id]),
  );
  // The transcript names the assistant as `lumora`, although the node shows the model from the
  // usage event. The two pieces of text are joined by a blank line, and the tools between them
  // leave no trace.
  expect(bodyOf('/api/transcripts/append').lines).toMatchObject([
    { speaker: 'user', text: 'Plan a trip' },
    { speaker: 'assistant', model: 'lumora', text: 'Let me look.\n\nAll done.' },
  ]);
});

test('what the user has bypassed is not read to the assistant, but can be searched', async () => {
  answers.set(PATH, stream(said('Hi.'), done('Hi.')));
  const bypassed = true;
  // Only `live` is not bypassed, so it alone is read as a message. The memo is bypassed too, but
  // is missing from the digests below, because memos are not among the types that get described.
  await send('Hello', [
    node('long', 'gptResponse', { bypassed, content: 'x'.repeat(6000), timestamp: '2026-03-14T09:00:00Z' }),
    node('live', 'gptResponse', { content: 'Still here' }),
    node('memo', 'memo', { bypassed, content: 'A memo' }),
    node('tool', 'toolCall', { bypassed, toolName: 'fs-read', toolResult: { text: 'y'.repeat(9000) } }),
    node('group', 'toolCallGroup', {
      bypassed,
      toolCalls: [{ toolName: 'a', toolResult: 'One' }, { toolResult: { two: 2 } }],
    }),
  ]);
  // The limits can be followed in the lengths. Of 6000 characters 5000 remain, followed by the
  // remark. The tool's result is cut as JSON at 4000 characters: `{"text":"` takes 9 of them,
  // which leaves 3991 for the text. In the group a string stays as it is, an object becomes JSON,
  // and a missing tool name leaves its place empty.
  expect(bodyOf(PATH)).toEqual({
    message: 'Hello',
    messages: [
      { role: 'assistant', content: '[GPT]: Still here' },
      { role: 'user', content: expect.stringMatching(/^\[[\d: -]{16}\] Hello$/) },
    ],
    currentGraphId: 'test-graph',
    currentProjectId: 'test-project',
    threadId: 'thread-1',
    turnId: expect.any(String),
    heldTurns: ['live'],
    wantsPieces: true,
    clientGraphState: [],
    bypassedNodes: [
      {
        id: 'long',
        type: 'gptResponse',
        content: `${'x'.repeat(5000)}\n[... node content truncated at 5000 chars]`,
        timestamp: '2026-03-14T09:00:00Z',
      },
      expect.objectContaining({ id: 'tool', content: `[tool: fs-read]\n{"text":"${'y'.repeat(3991)}` }),
      expect.objectContaining({ id: 'group', content: '[tool: a] One\n\n[tool: ] {"two":2}' }),
    ],
  });
});

// The limit lies between 100 and 101 characters: only a message above it can count as repeated. In
// the second case the earlier question went to another model's input node, so asking the assistant
// the same is a comparison and goes through.
test.each([
  ['a long message that repeats the one before it is held back', 'x'.repeat(101), false],
  ['but not what another model has just answered', 'x'.repeat(101), true, 'gpt'],
  ['a short one is sent', 'x'.repeat(100), true],
  ['so is the wish to go on, which comes from a button', INPUT_KINDS.lumoraInput!.continuation!.prompt, true],
])('%s', async (_case, message, isSent, model = 'lumora') => {
  answers.set(PATH, stream(said('Hi.'), done('Hi.')));
  const earlier = [
    node('asked', `${model}Input`, { userMessage: message, timestamp: '2026-03-14T09:00:00Z' }, 0, -200),
    node('answered', `${model}Response`, { content: 'Yes' }, 0, -100),
  ];
  const { toasts, input, added } = await send(message, earlier);
  // A message that is held back must never reach the server, so the requests are checked and not
  // only the canvas.
  expect(requests.some(({ path }) => path === PATH)).toBe(isSent);
  if (isSent) return;
  expect(toasts).toEqual([expect.stringMatching(/^Blocked a glitched send/)]);
  expect(input.data).toMatchObject({ interactionState: 'ready', label: 'Your turn...' });
  // Neither an answer nor a next input node may appear, since the user is to send again from the
  // same node.
  expect(added).toEqual([]);
});

// The last column holds the data of the nodes that may remain. The first three cases bring no text
// and so leave none. In the third the stream ends properly, but with neither text nor `done`,
// which counts as a failure too.
test.each<[string, Answer, NodeData[]]>([
  ['a refusal', json({ error: 'Too large' }, 413), []],
  ['an empty answer', (reply) => reply.writeHead(204).end(), []],
  ['an answer that ends before it began', stream(usage), []],
  [
    'a lost connection',
    (reply) => {
      reply.write(`${JSON.stringify(said('Half'))}\n`);
      // The delay lets the first line arrive before the connection breaks. Without it there might
      // be no half answer to keep.
      setTimeout(() => reply.destroy(), 50);
    },
    [{ content: 'Half', streamStatus: 'error' }],
  ],
])('%s leaves the input node ready to try again', async (_case, answer, shown) => {
  answers.set(PATH, answer);
  const { toasts, input, added } = await send('Hello');
  expect(input.data).toMatchObject({
    interactionState: 'ready',
    label: 'Lumora Error - Try Again',
    error: expect.any(String),
  });
  expect(added.map(({ data }) => data)).toMatchObject(shown);
  // These failures are not told by the assistant in its stream, so a toast has to tell them.
  expect(toasts).toEqual(['Chat stream failed']);
});

test('a failure that the assistant tells is no answer, and the message can be sent again', async () => {
  const error = 'No API key configured';
  // What a local model had said by then comes last.
  answers.set(PATH, stream(said('Let me look.'), { type: 'error', error }, said('Half')));
  // The error does not end the reading of the stream: the text that comes after it is still shown,
  // in a node of its own.
  const { input, added, toasts } = await send('Hello');
  expect(input.data).toMatchObject({ interactionState: 'ready', label: 'Lumora Error - Try Again', error });
  expect(added).toMatchObject(
    ['Let me look.', `⚠️ ${error}`, 'Half'].map((content) => ({
      type: 'lumoraResponse',
      data: { content, streamStatus: 'error' },
    })),
  );
  // `toMatchObject` has compared the three answers. The count states once more that no next input
  // node follows them, because the user tries again from the old one.
  expect(added).toHaveLength(3);
  // The reason already stands on the canvas in the place of an answer, so no toast repeats it.
  expect(toasts).toEqual([]);
  expect(bodyOf('/api/transcripts/append')).toBeUndefined();
});

test('what the model has not said is told below its words, and goes into no record', async () => {
  const notice = { type: 'assistantText', text: 'Some tools were left out.', notice: true } as const;
  answers.set(
    PATH,
    stream(said('Half'), notice, { type: 'done', result: { text: 'Half', truncated: true } }),
  );
  const { added } = await send('Hello');
  // Both remarks, the one from the stream and the one for a truncated result, end up in `notice`,
  // apart from `content`. That is why the transcript below holds the bare words.
  expect(added).toMatchObject([
    { data: { content: 'Half', notice: `${notice.text}\n\n${CUT_OFF}` } },
    { type: 'lumoraInput' },
  ]);
  expect(bodyOf('/api/transcripts/append').lines).toMatchObject([{ text: 'Hello' }, { text: 'Half' }]);
});

test('a local model ends without a last word, and has answered all the same', async () => {
  // There is no `done` here, so the text alone has to make the answer count. Compare the stream
  // above with only a usage event, which fails.
  answers.set(PATH, stream(said('Hi.')));
  const { input } = await send('Hello');
  expect(input.data.interactionState).toBe('sent');
});

test('with a question its answer ends, which would cost money and be seen by nobody', async () => {
  const closed = vi.fn();
  // The reply is never ended by the server. Only the client can close it, so a call of `closed`
  // proves that the request was broken off.
  answers.set(PATH, (reply) => {
    reply.on('close', closed);
    write(reply, said('Half'));
  });
  const { canvas, toasts, untilTurnsEnd } = createTestCanvas({ nodes: [INPUT] });
  createChatActions(canvas).submitLumoraInput('Hello', 'in');
  // The node is removed only after the first text has made an answer node. Removed earlier, the
  // test would not show what becomes of a half answer.
  await vi.waitUntil(() => canvas.getNodes().length > 1);
  canvas.removeNodes(['in']);
  await untilTurnsEnd();
  await vi.waitUntil(() => closed.mock.calls.length > 0);
  // The half answer stays and is marked as canceled. Deleting the question is the user's own wish,
  // so it is not told as an error.
  expect(canvas.getNodes()).toMatchObject([{ data: { content: 'Half', streamStatus: 'canceled' } }]);
  expect(toasts).toEqual([]);
});

test('what began with a tool of the user stays with its question when another is asked in its place', async () => {
  answers.set(
    PATH,
    stream(started('t', 'get_weather'), said('Half'), { type: 'error', error: 'Overloaded' }),
  );
  const { canvas } = await send('Will it rain?');
  answers.set(PATH, stream(said('At noon.'), done('At noon.')));
  // The first turn has failed, which leaves `in` ready to be used again. The second question
  // therefore goes out from the very node that held the first.
  createChatActions(canvas).submitLumoraInput('When do we eat?', 'in');
  await vi.waitUntil(() => canvas.getNode('in')?.data.interactionState === 'sent');
  // Follows the edge into the last node of a type back to its source, and reads the question
  // there.
  const questionOf = (type: string) => {
    const { id } = canvas.getNodes().findLast((node) => node.type === type)!;
    const { source } = canvas.getEdges().find(({ target }) => target === id)!;
    return canvas.getNode(source)?.data.userMessage;
  };
  expect(questionOf('customNode-weather')).toBe('Will it rain?');
  expect(questionOf('lumoraResponse')).toBe('When do we eat?');
});

test('an answer that a window has left comes once more, in the place of what was there', async () => {
  vi.stubGlobal('navigator', {});
  // The same id stands in `openTurns` of the input node and in the half answer. It ties the two
  // together, so that the text is replaced in its node and no second answer appears.
  const turnId = 'turn_in_lumora_s_abcd';
  const sent = { userMessage: 'Hello', interactionState: 'ready', error: 'Closed', openTurns: [turnId] };
  const { canvas } = createTestCanvas({
    nodes: [
      { ...INPUT, data: { ...INPUT.data, ...sent } },
      node('half', 'lumoraResponse', { turnId, content: 'Let me' }),
    ],
  });
  answers.set('/api/chat/answers', stream(usage, said('Let me look.'), done('Let me look.')));
  await fetchLostAnswers(canvas);
  expect(canvas.getNodes()).toMatchObject([
    { data: { interactionState: 'sent', label: 'Sent to Lumora', error: undefined, openTurns: [] } },
    { type: 'lumoraResponse', data: { content: 'Let me look.', threadId: 'thread-1', turnId } },
    { type: 'lumoraInput', data: { threadId: 'thread-1' } },
  ]);
});

test('an answer that comes after a reload does not hide that another model has failed', async () => {
  vi.stubGlobal('navigator', {});
  // The failure belongs to one turn and the open answer to another. When the open one arrives,
  // only `openTurns` is emptied, and the three fields of the failure must stay as they are.
  const failed = { interactionState: 'ready', error: 'Out of credit', failedTurn: 'turn_in_grok_s_abcd' };
  const sent = { userMessage: 'Hello', ...failed, openTurns: ['turn_in_claude_s_abcd'] };
  const { canvas } = createTestCanvas({ nodes: [{ ...INPUT, type: 'orchestratorInput', data: sent }] });
  answers.set('/api/chat/answers', stream(said('Good day.'), done('Good day.')));
  await fetchLostAnswers(canvas);
  expect(canvas.getNodes()).toMatchObject([
    { data: { ...failed, openTurns: [] } },
    { type: 'claudeResponse', data: { content: 'Good day.' } },
    { type: 'claudeInput' },
  ]);
});
