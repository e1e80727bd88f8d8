import { expect, test, vi } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import { fetchLostAnswers } from '../actions/lost-answers.js';
import { deleteNodes } from '../controller/user-changes.js';
import { takeBackLast } from '../controller/way-back.js';
import { type Answer, json, stream, write } from './test-chat-server.js';
import {
  done,
  finished,
  INPUT,
  isColumn,
  openConversation,
  prepareConversations,
  said,
  started,
  until,
  wrote,
} from './test-conversation.js';

const { answers, bodyOf } = await prepareConversations();

const OVERLOADED: ChatStreamEvent = { type: 'error', error: 'Overloaded' };
const GEMINI_FAILURE: ChatStreamEvent = { type: 'done', result: { text: 'Half', error: 'Overloaded' } };

type Provider = 'GPT' | 'Grok' | 'Claude' | 'Gemini' | 'LocalChat';

test.each<[string, Provider, Answer, string[], NodeData[]]>([
  ['a refusal', 'GPT', json({ error: 'Too large' }, 413), ['GPT stream failed'], []],
  ['an empty answer', 'Grok', (reply) => reply.writeHead(204).end(), ['Grok stream failed'], []],
  [
    'a missing key',
    'GPT',
    stream({ type: 'error', error: 'OpenAI API key required' }),
    ['OpenAI API key required'],
    [],
  ],
  [
    'an early end',
    'Claude',
    stream(said('Half')),
    ['Claude stream failed'],
    [{ content: 'Half', error: 'The answer ended before it was complete' }],
  ],
  [
    'an error on the way',
    'GPT',
    stream(said('Half'), OVERLOADED),
    [],
    [{ content: 'Half', error: 'Overloaded' }],
  ],
  [
    'a failed first step of Gemini',
    'Gemini',
    stream(OVERLOADED, GEMINI_FAILURE),
    [],
    [{ error: 'Gemini API Error: Overloaded' }],
  ],
  [
    'a failed later step of Gemini',
    'Gemini',
    stream(said('Half'), GEMINI_FAILURE),
    [],
    [{ content: 'Half', error: 'Gemini API Error: Overloaded' }],
  ],
  [
    'a local error before the end',
    'LocalChat',
    stream(said('Half'), OVERLOADED, { type: 'done' }),
    [],
    [{ content: 'Half', error: 'Overloaded' }],
  ],
  [
    'a lost connection',
    'LocalChat',
    (reply) => reply.destroy(),
    ["Local stream error: Kestrelbay's server does not answer"],
    [],
  ],
])(
  '%s leaves the input node ready to try again',
  async (_case, provider, answer, shownToasts, shownAnswers) => {
    const name = provider.replace('Chat', '');
    answers.set(`/api/${name.toLowerCase()}-chat/stream`, answer);
    const { toasts, send } = openConversation();
    const [input, ...others] = await send(`submit${provider}Stream`);
    expect(input!.data).toMatchObject({
      interactionState: 'ready',
      label: `${name} Error - Try Again`,
      error: expect.stringMatching(/^(The|GPT|Gemini|OpenAI|Kestrelbay|No answer|Overloaded|Too large)/),
    });
    expect(others.map(({ data }) => data)).toMatchObject(
      shownAnswers.map((data) => ({ ...data, streamStatus: 'error' })),
    );
    expect(toasts).toEqual(shownToasts);
    expect(bodyOf('/api/transcripts/append')).toBeUndefined();
    expect(_rtAbortMap.size).toBe(0);
  },
);

test('an answer whose connection breaks goes on as soon as there is one, and shows nothing twice', async () => {
  answers.set('/api/gpt-chat/stream', async (reply) => {
    write(reply, said('Once'), started('t', 'fs-read'));
    await until(() => canvas.getNodes().length === 3);
    reply.destroy();
  });
  answers.set('/api/chat/answers', (reply) => {
    reply.destroy();
    answers.set('/api/chat/answers', stream(said('Once'), said('upon a time.'), done('upon a time.')));
  });
  const { canvas, toasts, send } = openConversation();
  const nodes = await send('submitGPTStream');
  expect(nodes.map(({ data }) => data)).toMatchObject([
    { interactionState: 'sent', openTurns: [] },
    { content: 'Once' },
    { content: 'upon a time.' },
    {},
  ]);
  expect(toasts).toEqual([]);
  expect(bodyOf('/api/chat/answers')).toMatchObject({ graphId: canvas.graphId, shownLength: 4 });
});

const LOST: ChatStreamEvent[] = [
  said('Let me look.'),
  started('t', 'fs-read'),
  finished('s', 'render_svg', { success: true, svg: '<svg/>', filePath: 'map.svg' }),
];

test.each([
  ['its connection breaks', false],
  ['its window is reloaded', true],
])('what was deleted of an answer stays away when %s', async (_case, isReloaded) => {
  vi.stubGlobal('navigator', {});
  let goOn = () => {};
  const paused = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  answers.set('/api/gpt-chat/stream', async (reply) => {
    write(reply, ...LOST);
    await paused;
    reply.destroy();
  });
  const rest = [finished('t', 'fs-read'), started('u', 'fs-read'), said('By ferry.'), done('By ferry.')];
  const lost = openConversation();
  lost.submit('submitGPTStream');
  await until(() => lost.canvas.getNodes().length === 4);
  const [{ id: questionId }, ...parts] = lost.canvas.getNodes() as [CanvasNode, ...CanvasNode[]];
  deleteNodes(
    lost.canvas,
    parts.map(({ id }) => id),
  );
  const [nodes, edges] = [lost.canvas.getNodes(), lost.canvas.getEdges()];
  answers.set('/api/chat/answers', stream(...LOST, ...rest));
  const { canvas } = isReloaded ? openConversation({ nodes, edges }) : lost;
  if (isReloaded) await fetchLostAnswers(canvas);
  goOn();
  await lost.untilTurnsEnd();

  const read = () => canvas.getNodes().map(({ type, data }) => data.content ?? type);
  expect(read()).toEqual(['gptInput', 'By ferry.', 'gptInput']);
  expect(canvas.getEdges()[0]).toMatchObject({ source: questionId });
  if (isReloaded) return;
  takeBackLast(canvas);
  expect(read().toSorted()).toEqual([
    'By ferry.',
    'Let me look.',
    'gptInput',
    'gptInput',
    'svgDisplay',
    'toolCallGroup',
  ]);
  const group = canvas.getNodes().find(({ type }) => type === 'toolCallGroup');
  expect(group!.data).toMatchObject({ toolCalls: [{ status: 'success' }, {}], streamActive: false });
});

test('who clears away the half of an answer that has failed still gets the whole at the next opening', async () => {
  vi.stubGlobal('navigator', {});
  answers.set('/api/gpt-chat/stream', stream(said('Half')));
  const { canvas, send } = openConversation();
  await send('submitGPTStream');
  deleteNodes(canvas, [canvas.getNodes()[1]!.id]);
  answers.set('/api/chat/answers', stream(said('Whole'), done('Whole')));
  const reopened = openConversation({ nodes: canvas.getNodes() }).canvas;
  await fetchLostAnswers(reopened);
  expect(reopened.getNodes()[1]!.data.content).toBe('Whole');
});

test('the next try forgets the failure, and stands beside what that has left', async () => {
  answers.set('/api/gpt-chat/stream', stream(said('Half'), OVERLOADED));
  const { canvas, submit, send, untilTurnsEnd } = openConversation();
  await send('submitGPTStream');
  answers.set('/api/gpt-chat/stream', stream(said('Whole'), done('Whole')));
  submit('submitGPTStream');
  const { label, error, interactionState } = canvas.getNode('in')!.data;
  expect([label, error, interactionState]).toEqual([undefined, undefined, 'processing']);
  await untilTurnsEnd();
  const [, half, whole, next] = canvas.getNodes();
  expect(whole!.position.y).toBe(half!.position.y);
  expect(whole!.position.x).toBeGreaterThan(half!.position.x + TALK_WIDTH);
  expect(isColumn([whole!, next!])).toBe(true);
});

test('of a message to two models, what one answers does not hide that the other failed', async () => {
  const { canvas, submit, untilTurnsEnd } = openConversation();
  answers.set('/api/gpt-chat/stream', json({ error: 'Too large' }, 413));
  answers.set('/api/claude-chat/stream', async (reply, body) => {
    await until(() => canvas.getNode('in')!.data.error);
    await stream(said('Hi.'), done('Hi.'))(reply, body);
  });
  submit('submitGPTStream');
  submit('submitClaudeStream');
  await untilTurnsEnd();
  expect(canvas.getNodes()).toMatchObject([
    { data: { interactionState: 'ready', label: 'GPT Error - Try Again', error: 'Too large' } },
    { type: 'claudeResponse', data: { streamStatus: 'complete' } },
    { type: 'claudeInput' },
  ]);
});

test('a turn that is stopped keeps what came, and the server ends it', async () => {
  answers.set('/api/gpt-chat/stream', (reply) =>
    write(reply, said('Well.'), wrote('Once '), wrote('upon '), wrote('a')),
  );
  const { canvas, submit, untilTurnsEnd } = openConversation();
  submit('submitGPTStream');
  await until(() => canvas.getNodes().length === 3);
  const turnId = canvas.getNode('in')!.data.cancelHandleId;
  _rtAbortMap.get(String(turnId))!.abort();
  await untilTurnsEnd();
  const [, whole, half] = canvas.getNodes().map(({ data }) => data);
  expect(whole).toMatchObject({ content: 'Well.', streamStatus: 'canceled', isWhole: true });
  expect(half).toMatchObject({ content: 'Once upon a', streamStatus: 'canceled' });
  expect(half).not.toHaveProperty('isWhole');
  await until(() => bodyOf('/api/chat/answers/stop'));
  expect(bodyOf('/api/chat/answers/stop')).toEqual({ turnId });
});

test('what came for a question that was stopped stays with it when another is asked in its place', async () => {
  answers.set('/api/gpt-chat/stream', (reply) => write(reply, wrote('A ferry')));
  const { canvas, submit, untilTurnsEnd, send } = openConversation();
  submit('submitGPTStream', 'How do I get there?');
  await until(() => canvas.getNodes().length === 2);
  _rtAbortMap.get(String(canvas.getNode('in')!.data.cancelHandleId))!.abort();
  await untilTurnsEnd();

  answers.set('/api/gpt-chat/stream', stream(said('Hotel Norge.'), done('Hotel Norge.')));
  await send('submitGPTStream', 'Where do I sleep?');
  const talk = canvas.getEdges().map(({ source, target }) => {
    const [question, answer] = [source, target].map((id) => canvas.getNode(id)!);
    return [question!.data.userMessage, answer!.data.content, answer!.position.x - question!.position.x];
  });
  expect(talk).toEqual([
    ['How do I get there?', 'A ferry', 0],
    ['Where do I sleep?', 'Hotel Norge.', 0],
    [undefined, undefined, 0],
  ]);
  expect(isColumn([canvas.getNode('in')!, canvas.getNodes().at(-2)!])).toBe(true);
});

test('a question that was stopped before its first word is not asked along with the one in its place', async () => {
  answers.set('/api/gpt-chat/stream', (reply) =>
    write(reply, { type: 'start', provider: 'openai', model: 'm' }),
  );
  const { canvas, submit, untilTurnsEnd, send } = openConversation();
  submit('submitGPTStream', 'How do I get their?');
  await until(() => bodyOf('/api/gpt-chat/stream'));
  _rtAbortMap.get(String(canvas.getNode('in')!.data.cancelHandleId))!.abort();
  await untilTurnsEnd();

  const sent: unknown[] = [];
  answers.set('/api/gpt-chat/stream', (reply, { messages }) => {
    sent.push(...messages);
    write(reply, done('A ferry.'));
    reply.end();
  });
  await send('submitGPTStream', 'How do I get there?');
  expect(sent).toEqual([
    { role: 'user', content: expect.stringMatching(/^\[[^\]]+\] How do I get there\?$/) },
  ]);
});

test.each([
  ['has come to its end', 'GPT', done('By ferry, at nine.'), { streamStatus: 'complete' }],
  ['goes on', 'GPT', undefined, { streamStatus: 'streaming' }],
  ['has broken off', 'Grok', OVERLOADED, { streamStatus: 'error', error: 'Overloaded' }],
] as const)(
  'an answer that was deleted as it began is back with all that came since, when it %s',
  async (...row) => {
    const [, provider, end, fields] = row;
    let goOn = () => {};
    const paused = new Promise<void>((resolve) => {
      goOn = resolve;
    });
    answers.set(`/api/${provider.toLowerCase()}-chat/stream`, async (reply) => {
      write(reply, wrote('By '));
      await paused;
      write(reply, wrote('ferry, '), wrote('at nine.'), said('By ferry, at nine.'));
      if (!end) return write(reply, started('t', 'fs-read'));
      write(reply, end);
      reply.end();
    });
    const { canvas, submit, untilTurnsEnd } = openConversation();
    submit(`submit${provider}Stream`);
    await until(() => canvas.getNodes().length > 1);
    const { id } = canvas.getNodes()[1]!;
    deleteNodes(canvas, [id]);
    goOn();
    if (end) await untilTurnsEnd();
    else await until(() => canvas.getNodes().length > 1);
    expect(canvas.getNode(id)).toBeUndefined();
    takeBackLast(canvas);
    expect(canvas.getNode(id)!.data).toMatchObject({ content: 'By ferry, at nine.', ...fields });
    canvas.removeNodes(['in']);
    await untilTurnsEnd();
  },
);

test('a turn that is cancelled, and one that fails, leave the turns beside them alone', async () => {
  let goOn = () => {};
  const paused = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const closed = vi.fn();
  answers.set('/api/gpt-chat/stream', async (reply, { messages }) => {
    const id = messages[0].content.split(' ').at(-1);
    reply.on('close', () => closed(id));
    write(reply, said('Half'), started('t', 'fs-read'));
    await paused;
    if (id === 'failing') return reply.destroy();
    write(reply, finished('t', 'fs-read'), said('Whole'), done('Whole'));
    reply.end();
  });
  const ids = ['cancelled', 'deleted', 'failing', 'lasting'];
  const { canvas, toasts, submit, untilTurnsEnd } = openConversation({
    nodes: ids.map((id) => ({ ...INPUT, id })),
  });
  for (const id of ids) submit('submitGPTStream', id, id);
  await until(() => canvas.getNodes().length === 12);
  _rtAbortMap.get(String(canvas.getNode('cancelled')!.data.cancelHandleId))!.abort();
  canvas.removeNodes(['deleted']);
  await until(() => closed.mock.calls.length > 1);
  expect(closed.mock.calls.flat().toSorted()).toEqual(['cancelled', 'deleted']);
  goOn();
  await untilTurnsEnd();

  const turnOf = (id: string) =>
    canvas.getNodes().flatMap((node) => (node.id === id || node.id.includes(`turn_${id}_`) ? node.data : []));
  expect(turnOf('cancelled')).toMatchObject([
    { interactionState: 'ready', label: 'Canceled' },
    { streamStatus: 'canceled' },
    {
      streamActive: false,
      toolCalls: [
        { status: 'unknown', toolResult: expect.stringContaining('the model did not get its result') },
      ],
    },
  ]);
  expect(turnOf('failing')).toMatchObject([
    { interactionState: 'ready', label: 'GPT Error - Try Again' },
    { streamStatus: 'error' },
    {
      streamActive: false,
      toolCalls: [{ status: 'unknown', toolResult: expect.stringContaining('broke off') }],
    },
  ]);
  expect(turnOf('lasting')).toMatchObject([
    { interactionState: 'sent' },
    { streamStatus: 'complete' },
    { streamActive: false, toolCalls: [{ status: 'success' }] },
    { streamStatus: 'complete' },
  ]);
  expect(toasts).toEqual(['GPT stream failed']);
});
