import { expect, test, vi } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { type RoundtableConfig, USUAL_PANEL } from '#shared/graph/roundtable-config.js';
import type { RoundtableEvent, RoundtableSpeaker } from '#shared/graph/roundtable-run.js';
import { createChatActions } from '../../actions/create-chat-actions.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { deleteNodes } from '../../controller/user-changes.js';
import { takeBackLast } from '../../controller/way-back.js';
import type { Answer, Reply } from '../../streams/test-chat-server.js';
import { json } from '../../streams/test-chat-server.js';
import { prepareConversations, until } from '../../streams/test-conversation.js';

const PATH = '/api/roundtable/stream';
const { answers, bodyOf } = await prepareConversations();

const INPUT: CanvasNode = {
  id: 'in',
  type: 'enhancedLumoraInput',
  position: { x: 300, y: 0 },
  data: { threadId: 'thread-1' },
};
const CONFIG: RoundtableConfig = {
  enabled: true,
  ...USUAL_PANEL,
  synthesisDepth: 'basic',
  followUps: 0,
};
const START: RoundtableEvent = { type: 'start', runId: 'r1', models: ['gpt', 'claude'] };
const result = (text: string): RoundtableEvent => ({ type: 'model', result: { model: 'm', text } });
const write = (reply: Reply, ...events: RoundtableEvent[]) => {
  for (const event of events) reply.write(`${JSON.stringify(event)}\n`);
};
const stream =
  (...events: RoundtableEvent[]): Answer =>
  (reply) => {
    write(reply, ...events);
    reply.end();
  };

function open(config: Partial<RoundtableConfig> = {}) {
  const { canvas, store, toasts, untilTurnsEnd } = createTestCanvas({ nodes: [INPUT] });
  const actions = createChatActions(canvas);
  actions.submitEnhancedLumoraStream('Where to?', 'in', { ...CONFIG, ...config });
  const read = () => canvas.getNodes().map(({ data }) => data);
  return { canvas, store, actions, toasts, untilTurnsEnd, read };
}

test('a roundtable gathers its answers in one node until the synthesis comes', async () => {
  let goOn = () => {};
  const paused = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const loaded: (string | null)[] = [];
  answers.set(PATH, async (reply) => {
    write(reply, START, { type: 'localLoading', state: 'loading', modelName: 'tiny' });
    write(reply, { type: 'localLoading', state: 'loaded' }, result('Hills'), result('Sea'));
    await paused;
    const roundtableResults = [{ text: 'Hills' }, { text: 'Sea' }, { text: 'Both' }];
    write(reply, { type: 'done', response: 'Both it is.', roundtableResults, runId: 'r1' });
    reply.end();
  });
  const { canvas, store, untilTurnsEnd, read } = open({ local: true });
  store.subscribe(({ loadingModel }, before) => {
    if (loadingModel !== before.loadingModel) loaded.push(loadingModel);
  });
  await until(() => (read()[1]?.roundtableResults as unknown[])?.length === 2);
  expect(read()).toMatchObject([
    { interactionState: 'processing', label: 'Gathering perspectives…' },
    { streamModels: ['gpt', 'claude'], synthesisProcess: { stage: 'analyzing', progress: 50 } },
  ]);
  goOn();
  await untilTurnsEnd();
  expect(read()).toMatchObject([
    { interactionState: 'sent' },
    {
      content: 'Both it is.',
      roundtableResults: [{}, {}, { text: 'Both' }],
      synthesisProcess: { stage: 'complete', progress: 100 },
    },
  ]);
  expect(loaded).toEqual(['tiny', null]);
  expect(canvas.getEdges()).toMatchObject([{ source: 'in', target: canvas.getNodes()[1]!.id }]);
  const history = [{ role: 'user', content: expect.stringMatching(/Where to\?$/) }];
  expect(bodyOf(PATH)).toMatchObject({
    message: 'Where to?',
    chatHistory: history,
    localChatHistory: history,
    roundtableConfig: { ...CONFIG, local: true },
    threadId: 'thread-1',
  });
});

test.each<[string, Answer, string[], object]>([
  ['a refusal', json({ error: 'Not found' }, 404), ['Streaming failed'], { error: 'Not found' }],
  ['an empty answer', (reply) => reply.writeHead(204).end(), ['Streaming failed'], { error: 'No answer' }],
  [
    'a failure on the way',
    stream(START, result('Hills'), { type: 'error', error: 'No keys' }),
    [],
    { error: 'No keys', roundtableResults: [{}] },
  ],
  ['an early end', stream(START, result('Hills')), ['Streaming failed'], { roundtableResults: [{}] }],
])('%s leaves the input node ready and the answer node at rest', async (_case, answer, shown, response) => {
  answers.set(PATH, answer);
  const { toasts, untilTurnsEnd, read } = open();
  await untilTurnsEnd();
  expect(read()).toMatchObject([
    { interactionState: 'ready', label: 'Roundtable Error - Try Again', error: expect.any(String) },
    { ...response, synthesisProcess: { stage: 'complete' } },
  ]);
  expect(toasts).toEqual(shown);
  expect(bodyOf(PATH)).not.toHaveProperty('localChatHistory');
});

test('a roundtable can be cancelled, which is no failure', async () => {
  const closed = vi.fn();
  answers.set(PATH, (reply) => {
    reply.on('close', closed);
    write(reply, START);
  });
  const { canvas, actions, toasts, untilTurnsEnd, read } = open();
  await until(() => read()[1]?.streamModels);
  actions.cancelRoundtableStream(canvas.getNodes()[1]!.id);
  await untilTurnsEnd();
  await until(() => closed.mock.calls.length > 0);
  expect(read()).toMatchObject([{ interactionState: 'ready', label: 'Canceled' }, { canceled: true }]);
  expect(toasts).toEqual([]);
});

test('words appear as they come, and half a text stays when the user stops or the run breaks off', async () => {
  const piece = (speaker: RoundtableSpeaker, text: string): RoundtableEvent => ({
    ...{ type: 'text-piece', speaker, text },
  });
  const half = [START, piece('openai', 'To the '), piece('anthropic', 'Sea'), piece('openai', 'hills')];
  const results = (error: string) => [
    { provider: 'openai', text: 'To the hills', error },
    { provider: 'anthropic', text: 'Sea', error },
  ];
  answers.set(PATH, (reply) => write(reply, ...half));
  const { canvas, actions, untilTurnsEnd, read } = open();
  await until(() => (read()[1]?.roundtableResults as unknown[])?.length === 2);
  expect(read()[1]).toMatchObject({ roundtableResults: [{ text: 'To the ', isGrowing: true }, {}] });
  actions.cancelRoundtableStream(canvas.getNodes()[1]!.id);
  await untilTurnsEnd();
  expect(read()[1]).toMatchObject({ canceled: true, roundtableResults: results('Stopped') });
  await until(() => bodyOf('/api/chat/answers/stop'));
  expect(bodyOf('/api/chat/answers/stop')).toEqual({ turnId: canvas.getNodes()[1]!.id });

  answers.set(PATH, stream(...half, { type: 'error', error: 'No keys' }));
  const broken = open();
  await broken.untilTurnsEnd();
  expect(broken.read()[1]).toMatchObject({ error: 'No keys', roundtableResults: results('No keys') });
});

test('a roundtable ends with its question', async () => {
  answers.set(PATH, (reply) => write(reply, START));
  const { canvas, untilTurnsEnd, read } = open();
  await until(() => read()[1]?.streamModels);
  canvas.removeNodes(['in']);
  await untilTurnsEnd();
  expect(read()).toMatchObject([{ canceled: true, synthesisProcess: { stage: 'complete' } }]);
});

test('a roundtable whose connection breaks goes on as soon as there is one, and shows nothing twice', async () => {
  answers.set(PATH, (reply) => {
    write(reply, START, result('Hills'));
    setTimeout(() => reply.destroy(), 50);
  });
  const done: RoundtableEvent = { type: 'done', response: 'Both it is.', runId: 'r1' };
  answers.set('/api/chat/answers', stream(START, result('Hills'), result('Sea'), done));
  const { untilTurnsEnd, read } = open();
  await untilTurnsEnd();
  const whole = [
    { interactionState: 'sent', openTurns: [] },
    { content: 'Both it is.', roundtableResults: [{ text: 'Hills' }, { text: 'Sea' }] },
  ];
  expect(read()).toMatchObject(whole);

  // Nor does it show what the user has deleted by then.
  const deleted = open();
  await until(() => deleted.read()[1]?.streamModels);
  deleteNodes(deleted.canvas, [deleted.canvas.getNodes()[1]!.id]);
  await deleted.untilTurnsEnd();
  expect(deleted.read()).toMatchObject(whole.slice(0, 1));
  takeBackLast(deleted.canvas);
  expect(deleted.read()).toMatchObject(whole);
});
