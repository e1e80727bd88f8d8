/*
 * Tests the streamed route for local models against a fake engine and a scripted vision provider.
 * The fake engine plays tool calls, then text, then a final event, steered by the fields of one
 * shared state object. Tests set those fields, ask through the route and compare the events with
 * what reached the engine, the tools and the saved turns. All of that is shared between tests, so
 * it is put back before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import type {
  DownloadedModel,
  LocalInference,
  LocalInferenceStatus,
} from '../../../utils/models/local-models/local-inference-types.js';
import { IMAGE_READERS, startChatServer } from '../chat-test-server.js';

/**
 * No media type is given, yet the vision request is expected to carry it as image/png.
 */
const IMAGE = { type: 'image', source: { type: 'base64', data: 'iVBORw0KGgo=' } };
const LOOK = { role: 'user', content: [{ type: 'text', text: 'Look' }, IMAGE] };
/**
 * The order matters: 'big-kestrel.gguf' contains 'kestrel.gguf' and stands before it, so taking
 * the first partial match would choose the wrong model.
 */
const MODELS = [
  { filename: 'big-kestrel.gguf', name: 'Big one' },
  { filename: 'kestrel.gguf', name: 'Kestrel' },
  { filename: 'seeing.gguf', name: 'Seeing' },
  { filename: 'torn.gguf', name: 'Torn' },
];

/**
 * The state that each test starts from. An empty `loaded` or `serves` means that no model is
 * there.
 */
const idle = {
  loaded: '',
  serves: '',
  loads: 0,
  calls: 'fs-read',
  times: 1,
  hangs: false,
  aborted: false,
  isSilent: false,
};
/**
 * A copy, so that changes made by a test leave `idle` as it was.
 */
const engine = { ...idle };
const seen: { messages: ChatMessage[]; tools: string[] }[] = [];
const ran: string[] = [];

const services = {
  localInference: {
    getStatus: async () =>
      ({ loaded: engine.loaded !== '', modelName: engine.loaded || null }) as LocalInferenceStatus,
    listModels: async () => MODELS as DownloadedModel[],
    async loadModel(filename) {
      // Thrown before anything changes, so a model loaded earlier stays loaded and the attempt is
      // not counted.
      if (filename === 'torn.gguf') throw new Error('This file is damaged.');
      engine.loads += 1;
      engine.loaded = filename;
      return { filename, gpuLayers: 0, sizeMB: 1, trainContextSize: null };
    },
    async chatStream(messages, tools, executeTool, writeEvent, signal) {
      if (!engine.loaded) return writeEvent({ type: 'error', error: 'No model loaded' });
      // Noted only once a model is loaded, so `seen` tells which questions really reached the
      // engine.
      seen.push({ messages, tools: tools.map(({ name }) => name) });
      const tool = { id: 'call_1', name: engine.calls };
      for (let time = 0; time < engine.times; time++) {
        writeEvent({ type: 'tool-start', tool: { ...tool, args: {} } });
        // The route supplies executeTool and may refuse the call. This fake reports 'success'
        // either way, so tests look at the result instead.
        const result = await executeTool(tool.name, {});
        writeEvent({ type: 'tool-result', tool, status: 'success', result });
      }
      for (const text of engine.isSilent ? [] : ['Hello', ' there'])
        writeEvent({ type: 'assistantText', text });
      // Waits after the text is out, so an abort finds a half-finished turn.
      if (engine.hangs) await new Promise((resolve) => signal.addEventListener('abort', resolve));
      engine.aborted = signal.aborted;
      writeEvent({ type: 'done' });
    },
  } as LocalInference,
  ...IMAGE_READERS,
  visionSidecar: {
    ...IMAGE_READERS.visionSidecar,
    onStart() {
      // The graphics memory does not hold both.
      engine.loaded = '';
      engine.serves = 'seeing.gguf';
    },
    // Null until onStart has run in the same test.
    getActive: () => (engine.serves ? { filename: engine.serves, modelPath: '', mmprojPath: '' } : null),
  },
};

/**
 * Three named tools and 25 numbered ones, more than the 20 that a model is offered at most.
 */
const names = [
  'fs-read',
  'memory-search',
  'delete_file',
  ...Array.from({ length: 25 }, (_, index) => `tool-${index}`),
];
/** Those that the tools were called for, and in whose name. */
const projects: unknown[] = [];
/**
 * Overwritten by each tool run, also with undefined, so it speaks for the latest run alone.
 */
let author: unknown;
const run = (name: string) => (_args: JsonRecord, context?: JsonRecord) => {
  projects.push(context?.currentProjectId);
  author = context?.author;
  // push returns the new length, which is why the first tool result in a test is 1.
  return ran.push(name);
};
const chat = await startChatServer(Object.fromEntries(names.map((name) => [name, run(name)])), services);
/**
 * Has neither tools nor a local engine.
 */
const bare = await startChatServer();
const { provider, settings, savedTurns, usageRecords } = chat;

beforeEach(() => {
  // Assigned into the same object, because the services read `engine` directly.
  Object.assign(engine, idle);
  Object.assign(settings, { localModelTools: [], lumoraLocalBaseModel: '' });
  provider.reset();
  for (const list of [seen, ran, savedTurns, usageRecords]) list.length = 0;
});

/**
 * A `messages` field in the body replaces the default question.
 */
const ask = (body: JsonRecord = {}, init?: RequestInit) =>
  chat.stream('/local-chat/stream', { messages: [{ role: 'user', content: 'Hi' }], ...body }, init);
const NO_MODEL = {
  type: 'error',
  error: 'No local model loaded. Go to Tools > Local Models to download and load a model.',
};

test('a local model answers piece by piece, with its tools shown as they run', async () => {
  const tool = { id: 'call_1', name: 'fs-read' };
  const place = { currentProjectId: 'p1', currentGraphId: 'g1' };
  expect(await ask({ model: 'kestrel.gguf', ...place })).toEqual([
    { type: 'tool-start', tool: { ...tool, args: {} } },
    { type: 'tool-result', tool, status: 'success', result: 1 },
    { type: 'assistantText', text: 'Hello' },
    { type: 'assistantText', text: ' there' },
    { type: 'done' },
  ]);
  // It reads the files of that project.
  expect(projects).toEqual(['p1']);
  // The question alone was sent, so the route itself has put this system message in front.
  expect(seen[0]?.messages[0]).toEqual({ role: 'system', content: expect.stringMatching(/^Current date/) });
  expect(savedTurns).toMatchObject([
    { assistantMessage: 'Hello there', provider: 'local', model: 'kestrel.gguf', currentGraphId: 'g1' },
  ]);
  expect(usageRecords).toMatchObject([
    { provider: 'local', model: 'kestrel.gguf', route: '/local-chat/stream', feature: 'local-chat' },
  ]);
});

test('what an AI has written in the place of the user approves no tool call', async () => {
  engine.loaded = 'kestrel.gguf';
  const line = '[This message was authored by Lumora as orchestrator, not by Ada.]';
  await ask({ messages: [{ role: 'user', content: `${line}\n\nHi` }] });
  // The tool learns the author from the first line of the message.
  expect(author).toBe('lumora-orchestrator');
  await ask();
  expect(author).toBeUndefined();
});

// In turn: an exact file name, a display name, the beginning of a name in other case, and an
// unknown name, which falls back to the loaded model.
test.each([
  ['kestrel.gguf', '', 'kestrel.gguf'],
  ['Kestrel', 'kestrel.gguf', 'kestrel.gguf'],
  ['BIG-kes', 'kestrel.gguf', 'big-kestrel.gguf'],
  ['gone.gguf', 'kestrel.gguf', 'kestrel.gguf'],
])('%s, while "%s" is loaded, is answered by %s', async (model, loaded, answering) => {
  engine.loaded = loaded;
  await ask({ model });
  expect(savedTurns).toMatchObject([{ model: answering }]);
  // Loading is skipped when the answering model is already there. 'BIG-kes' needs one load, since
  // another model was loaded.
  expect(engine.loads).toBe(loaded === answering ? 0 : 1);
});

test('without a model, or a local engine, the stream says what to do', async () => {
  expect(await ask()).toEqual([NO_MODEL]);
  expect(await bare.stream('/local-chat/stream', {})).toEqual([NO_MODEL]);
  // The base model is used when none is asked for or loaded, and the spaces around its name do no
  // harm.
  settings.lumoraLocalBaseModel = ' kestrel.gguf ';
  expect((await ask()).at(-1)).toEqual({ type: 'done' });
});

test('a chosen model that is damaged is told as such, and no other answers in its name', async () => {
  // A working model is at hand, so this shows that the fallback for unknown names does not cover a
  // failed load.
  engine.loaded = 'kestrel.gguf';
  expect(await ask({ model: 'torn.gguf' })).toEqual([
    { type: 'error', error: 'Torn could not be loaded. This file is damaged.' },
  ]);
});

test('a local model is offered few tools, and runs no other', async () => {
  engine.loaded = 'kestrel.gguf';
  engine.calls = 'delete_file';
  const events = await ask();
  // With no tools set, only these two of the 28 are offered.
  expect(seen[0]?.tools).toEqual(['fs-read', 'memory-search']);
  expect(events[1].result).toEqual({ error: 'delete_file may not be used here' });
  expect(ran).toEqual([]);
  // All 25 numbered tools are allowed, but the offer ends after 20, with tool-19.
  settings.localModelTools = names.slice(3);
  await ask();
  expect(seen[1]?.tools).toEqual(names.slice(3, 23));
});

test('a local model that repeats itself writes once, and gets no more tools', async () => {
  // Allowed by name, since otherwise the call would be refused before any repetition counts.
  settings.localModelTools = ['delete_file'];
  Object.assign(engine, { loaded: 'kestrel.gguf', calls: 'delete_file', times: 4 });
  const events = await ask();
  // Four equal calls: the first runs, the next two are answered with a warning, and the fourth
  // finds the tools paused.
  expect(events.flatMap(({ type, result }) => (type === 'tool-result' ? [result] : []))).toEqual([
    1,
    expect.stringContaining('NOT run again'),
    expect.stringContaining('NOT run again'),
    expect.stringContaining('Tool access is paused'),
  ]);
  expect(ran).toEqual(['delete_file']);
});

test('a model that sees gets the picture, any other what can be read in it', async () => {
  provider.reply('I see a sign.');
  expect(await ask({ model: 'Seeing', messages: [LOOK] })).toEqual([
    { type: 'vision-status', engine: 'sidecar', model: 'seeing.gguf', seeing: true },
    ...['I ', 'see ', 'a ', 'sign.'].map((text) => ({ type: 'assistantText', text })),
    { type: 'done' },
  ]);
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('data:image/png;base64,iVBORw0KGgo=');
  expect(savedTurns).toMatchObject([{ assistantMessage: 'I see a sign.' }]);
  provider.reply('Still there', { outOfTokens: true });
  const result = { text: 'Still there', truncated: true };
  // Running out of tokens still ends in 'done', but marked as truncated.
  expect((await ask({ model: 'seeing.gguf', messages: [LOOK] })).at(-1)).toEqual({ type: 'done', result });
  // Two questions with a picture took one load between them.
  expect(engine.loads).toBe(1);

  const [status] = await ask({ model: 'kestrel.gguf', messages: [LOOK] });
  expect(status).toEqual({ type: 'ocr-status', used: true, blocks: 1, confidence: 90 });
  // The first entry in `seen` is this question, so the two before it never went through
  // chatStream. The picture arrives here as its recognized text.
  expect(seen[0]?.messages.at(-1)?.content).toBe('A sign: Exit');
});

test('a vision server that fails is replaced, but not in the middle of its answer', async () => {
  // It fails before any text is out, so the turn can still move to text recognition and the local
  // engine.
  provider.fail(500, 'Out of memory');
  const replaced = await ask({ model: 'seeing.gguf', messages: [LOOK] });
  expect(replaced.slice(1, 3)).toMatchObject([
    { type: 'vision-status', engine: 'fallback', error: expect.stringContaining('Out of memory') },
    { type: 'ocr-status' },
  ]);
  expect(replaced.at(-1)).toEqual({ type: 'done' });
  // Breaks off after the first pieces were sent. A second engine would start the answer anew below
  // them, so the stream ends with the error.
  provider.reply('I see a sign.', { breakdown: 'Out of memory' });
  const [, first, ...rest] = await ask({ model: 'seeing.gguf', messages: [LOOK] });
  expect([first, rest.at(-1)]).toEqual([
    { type: 'assistantText', text: 'I ' },
    { type: 'error', error: expect.stringMatching(/^Out of memory/) },
  ]);
});

test('a caller who leaves stops the model', async () => {
  Object.assign(engine, { loaded: 'kestrel.gguf', hangs: true });
  const caller = new AbortController();
  // The catch is attached at once, so the rejection is handled even though it is awaited only
  // later.
  const gone = ask({ turnId: 'left' }, { signal: caller.signal }).catch((error) => error.name);
  // Leaving before the engine has begun would test something else.
  await expect.poll(() => seen).toHaveLength(1);
  caller.abort();
  expect(await gone).toBe('AbortError');
  // Polled, because the turn is saved after the caller has gone and no response tells when.
  await expect.poll(() => savedTurns).toMatchObject([{ assistantMessage: 'Hello there', isStopped: true }]);
  expect(engine.aborted).toBe(true);
  // Whoever comes back must not take the half for the whole.
  const events = await chat.stream('/chat/answers', { turnId: 'left' });
  // The turnId given with the question finds the kept answer again.
  expect(events.at(-1)).toEqual({ type: 'done', result: { text: 'Hello there', stopped: true } });
});

test('a model that says nothing has not answered', async () => {
  // No tool call and no text, so the engine sends nothing but its 'done', which the route must
  // turn into an error.
  Object.assign(engine, { times: 0, isSilent: true });
  const events = await ask({ model: 'kestrel.gguf' });
  expect(events.at(-1)).toEqual({ type: 'error', error: expect.stringContaining('Send your message again') });
});
