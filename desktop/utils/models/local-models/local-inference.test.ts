/*
 * Tries the local engine as a whole through its public operations: loading, chats, tools, single
 * texts, JSON, deletion and failures. Most tests run a real small model and are skipped where it
 * is not there; the others need no model or bring a fake runtime. They share one engine and one
 * temporary folder, so a test loads what it needs and removes the files it has added, and the
 * model is unloaded after each.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test } from 'vitest';
import { hasSmallModel, linkSmallModel, startOnOneThread } from '../../../testing/small-model.js';
import type { RuntimeModel } from './engine/runtime-types.js';
import { createLocalInference } from './local-inference.js';
import type { LocalChatEvent } from './local-inference-types.js';

const modelsDir = await mkdtemp(join(tmpdir(), 'local-models-'));
const engine = createLocalInference(() => {}, modelsDir, { startRuntime: startOnOneThread });
const withModel = test.skipIf(!hasSmallModel);

if (hasSmallModel) await linkSmallModel(modelsDir);
// Urgent, so that an answer left running by a failed test is ended and not waited for.
afterEach(() => engine.unloadModel({ isUrgent: true }));
afterAll(() => rm(modelsDir, { recursive: true }));

const STORY = 'Tell me a very long story about a lighthouse, with every detail.';

/**
 * `onText` is called at every piece of the answer. So small a model may ramble on to its output limit, which takes minutes on
 * a busy machine: its reader leaves after `maxPieces`.
 */
async function ask(
  content: unknown,
  {
    earlier = [],
    tools = [],
    onText = () => {},
    signal = new AbortController().signal,
    maxPieces = 30,
  }: {
    earlier?: { role: string; content: string }[];
    tools?: Parameters<typeof engine.chatStream>[1];
    onText?: () => void;
    signal?: AbortSignal;
    maxPieces?: number;
  } = {},
) {
  const events: LocalChatEvent[] = [];
  // Separate from the caller's signal, so that a test can tell its own leaving from the piece
  // limit; the engine gets both as one.
  const reader = new AbortController();
  await engine.chatStream(
    [...earlier, { role: 'user', content }],
    tools,
    async (name, args) => ({ name, ...args, weather: 'sunny' }),
    (event) => {
      events.push(event);
      if (event.type === 'assistantText') onText();
      // Counts events of all types, not just text. With the default of 30, the thirtieth event
      // ends the reading, and the engine still closes with `done`, because leaving is no error.
      if (events.length >= maxPieces) reader.abort();
    },
    AbortSignal.any([signal, reader.signal]),
  );
  const text = events.flatMap((event) => (event.type === 'assistantText' ? [event.text] : [])).join('');
  return { text, last: events.at(-1), events };
}

/** Resolves in the middle of an answer. */
function startAnswer(question: string, maxPieces?: number) {
  // The function given to a promise runs at once, so `answer` is set before it is returned.
  let answer!: ReturnType<typeof ask>;
  const begun = new Promise<void>((resolve) => {
    // Called at every piece, but a promise resolves only once, so the first piece counts. Without
    // any text, `begun` would stay pending.
    answer = ask(question, { onText: resolve, maxPieces });
  });
  return { answer, begun };
}

test('without a model, a chat is told what to do, and a text is not written', async () => {
  expect(await ask('Hello')).toMatchObject({
    events: [{ type: 'error', error: 'No model loaded. Load a model from Tools > Local Models.' }],
  });
  expect(await engine.simpleGenerate('Hello')).toBeNull();
  expect(await engine.generateJson('Hello')).toMatchObject({ text: null, error: 'no-model-loaded' });
  // A new engine, as the shared one may have started its runtime by now. Asking for the status
  // does not start it, hence the short form.
  expect(await createLocalInference(() => {}, modelsDir).getStatus()).toEqual({
    initialized: false,
    loaded: false,
    gpu: false,
    vram: null,
  });
});

withModel('a model answers piece by piece, and the status tells what it is', async () => {
  // The way out of the folder is cut off.
  const loaded = await engine.loadModel('../elsewhere/small.gguf');
  expect(loaded).toMatchObject({ filename: 'small.gguf', trainContextSize: 8192 });
  expect(await engine.getStatus()).toMatchObject({
    loaded: true,
    modelName: 'small.gguf',
    contextSizeMeasuredAt: 'load',
    modelIdentity: { filename: 'small.gguf', architecture: 'llama' },
  });
  expect(await engine.listModels()).toMatchObject([
    { filename: 'small.gguf', isLoaded: true, architecture: 'llama', parameterCount: 135e6 },
  ]);

  // Drivers without a graphics card would leave no memory to any chat.
  const { gpu, gpuDevices } = await engine.getStatus();
  expect(Boolean(gpu)).toBe(gpuDevices!.length > 0);

  // A message may also come in parts, and the second one here has no type.
  const question = [{ type: 'text', text: 'What is the capital ' }, { text: 'of France?' }];
  const { text, events, last } = await ask(question);
  // Asks only for two words or more, as the wording of so small a model cannot be relied on.
  expect(text).toMatch(/\w\W+\w/);
  expect(events.length).toBeGreaterThan(3);
  expect(last).toMatchObject({ type: 'done' });
  // The chat has replaced the context size that was measured at loading.
  expect(await engine.getStatus()).toMatchObject({ contextSizeMeasuredAt: 'turn' });
});

withModel('a text that does not fit is refused with both sizes', async () => {
  await engine.loadModel('small.gguf');
  // 22 letters 2000 times over make 44,000, far more than a model trained for 8192 tokens can take
  // in.
  const long = 'All work and no play. '.repeat(2000);
  const refusal = { type: 'error', error: expect.stringMatching(/~\d+ tokens .* ~\d+-token/) };
  expect((await ask(long)).last).toMatchObject(refusal);
  // The message is short this time: the description of the tool alone makes it too long, so tools
  // count towards the size.
  expect((await ask('Hi', { tools: [{ name: 'play', description: long }] })).last).toMatchObject(refusal);
});

withModel('a caller who leaves ends the answer', async () => {
  await engine.loadModel('small.gguf');
  const caller = new AbortController();
  // Leaves at the first piece. The limit of 100 letters below leaves room for pieces that were
  // already on their way.
  const { text, last } = await ask(STORY, { signal: caller.signal, onText: () => caller.abort() });
  expect(text.length).toBeLessThan(100);
  expect(last).toEqual({ type: 'done' });
});

withModel('another model waits for a running answer; the user does not', async () => {
  await linkSmallModel(modelsDir, 'other.gguf');
  await engine.loadModel('small.gguf');
  const first = startAnswer('What is the capital of France?');
  // Without this wait, the load could get its turn before the answer has begun, and the test would
  // show nothing.
  await first.begun;
  const caller = engine.loadModel('other.gguf');
  // The load was not urgent, so the answer ends in the ordinary way and not with an error.
  expect((await first.answer).last).toEqual({ type: 'done' });
  expect(await caller).toMatchObject({ filename: 'other.gguf' });

  // No limit on pieces, so that the reader's own leaving cannot end the answer before the deletion
  // does.
  const second = startAnswer(STORY, Number.POSITIVE_INFINITY);
  await second.begun;
  // Deleting the loaded model unloads it urgently first, which breaks off the answer and gives the
  // reader the reason.
  await engine.deleteModel('other.gguf');
  expect((await second.answer).last).toEqual({
    type: 'error',
    error: 'The model was unloaded while it was answering.',
  });
  expect(await readdir(modelsDir)).toEqual(['small.gguf']);
  expect(await engine.getStatus()).toMatchObject({ loaded: false, modelName: null, contextSize: null });
});

withModel('who has chosen a model is answered by it, whatever others load meanwhile', async () => {
  await linkSmallModel(modelsDir, 'other.gguf');
  await engine.loadModel('other.gguf');
  // The folder is dropped from the name, and small.gguf takes the place of the other model without
  // an explicit load.
  expect(await engine.generateText('Hi', 5, 'models/small.gguf')).toMatchObject({ text: expect.any(String) });
  expect(await engine.getStatus()).toMatchObject({ modelName: 'small.gguf' });
  await engine.deleteModel('other.gguf');
  // A model is still loaded, but it does not step in for the one that was named and is gone.
  expect(await engine.generateText('Hi', 5, 'other.gguf')).toBeNull();
});

withModel('a model that cannot be loaded leaves the good one where it is', async () => {
  await engine.loadModel('small.gguf');
  const whole = await readFile(join(modelsDir, 'small.gguf'));
  // One file is cut off at nine tenths, one is a web page, and one names an architecture that does
  // not exist. Buffer offsets are whole numbers, so the fraction of the length is dropped.
  const bad = {
    'broken-off.gguf': whole.subarray(0, whole.length * 0.9),
    'page.gguf': '<html>Not found</html>',
    'frogs.gguf': createHeader({ 'general.architecture': 'frogs' }),
  };
  for (const [name, content] of Object.entries(bad)) {
    await writeFile(join(modelsDir, name), content);
    await expect(engine.loadModel(name)).rejects.toThrow(/damaged|no model|architecture/);
    // No file is named, so the text has to come from the model that was there before the failed
    // load.
    expect(await engine.generateText('Hi', 5)).toMatchObject({ text: expect.any(String) });
    expect(await engine.getStatus()).toMatchObject({ modelName: 'small.gguf' });
    await rm(join(modelsDir, name));
  }
});

withModel('a text ends with its caller, and the next one need not wait for it', async () => {
  await engine.loadModel('small.gguf');
  const caller = new AbortController();
  let pieces = 0;
  const leaveSoon = () => {
    pieces += 1;
    if (pieces === 3) caller.abort();
  };
  // Both texts share the caller and the counter. The third piece aborts while the second text is
  // still waiting for its turn, so it must become null too, without having been written.
  const texts = [1, 2].map(() =>
    engine.generateText(STORY, 4000, undefined, { signal: caller.signal, onText: leaveSoon }),
  );
  expect(await Promise.all(texts)).toEqual([null, null]);
  // More than three are allowed for, since some pieces may arrive after the abort.
  expect(pieces).toBeLessThan(30);
});

// The model may fail to make the call, so the test is repeated up to five times before it counts
// as failed.
withModel('a model calls a tool, and goes on with what it answers', { retry: 5 }, async () => {
  await engine.loadModel('small.gguf');
  // It would not find out by itself, but does what it has seen.
  const call = (city: string) => `||call: get-weather({"city": "${city}"})`;
  // The instruction and the earlier exchange about Rome both show the exact form of a call, which
  // the model then has to copy for Paris.
  const order = `You call the function get-weather at the start of each answer: ${call('Paris')}.`;
  const parameters = { type: 'object', properties: { city: { type: 'string' } }, required: ['city'] };
  const { events } = await ask('Weather in Paris?', {
    earlier: [
      { role: 'system', content: order },
      { role: 'user', content: 'Weather in Rome?' },
      { role: 'assistant', content: call('Rome') },
    ],
    tools: [{ name: 'get-weather', parameters }],
  });
  // The end of the id varies, so only its pattern is compared.
  const tool = { id: expect.stringMatching(/^call_1_\d+$/), name: 'get-weather' };
  // `ask` runs tools by giving back the name and the arguments with the weather added.
  const result = { name: 'get-weather', city: 'Paris', weather: 'sunny' };
  expect(events).toContainEqual({ type: 'tool-start', tool: { ...tool, args: { city: 'Paris' } } });
  expect(events).toContainEqual({ type: 'tool-result', tool, status: 'success', result });
  expect(events.at(-1)).toEqual({ type: 'done' });
});

withModel('texts are written one after the other, and in the form that is asked for', async () => {
  await engine.loadModel('small.gguf');
  const ended: string[] = [];
  // Both texts are asked for at once and not awaited here, so the JSON below is requested while
  // they are pending.
  const texts = ['one', 'two'].map(async (name) => {
    const text = await engine.simpleGenerate('Write a word.', 20);
    ended.push(name);
    return text;
  });
  const schema = {
    type: 'object',
    // So small a model may go on about a city for ever.
    properties: { city: { type: 'string', maxLength: 40 }, size: { enum: ['small', 'large'] } },
    required: ['city'],
  };
  const { text, ...rest } = await engine.generateJson('Describe Paris.', { schema, maxTokens: 200 });
  // When the JSON is there, both texts have ended, in the order in which they were asked for: one
  // queue serves both kinds.
  expect(ended).toEqual(['one', 'two']);
  expect(await Promise.all(texts)).toEqual([expect.any(String), expect.any(String)]);
  expect(JSON.parse(text!)).toEqual({ city: expect.any(String), size: expect.stringMatching(/small|large/) });
  expect(rest).toEqual({ isTruncated: false, grammarUsed: true, grammarError: null, error: null });

  expect(await engine.generateText(STORY, 20)).toMatchObject({ isTruncated: true });
  // This schema cannot be enforced. The text is written all the same, and the error names the
  // keyword that stood in the way.
  const impossible = await engine.generateJson('Hi', { schema: { not: {} }, maxTokens: 5 });
  expect(impossible).toMatchObject({ text: expect.any(String), grammarUsed: false });
  expect(impossible.grammarError).toContain('not');
});

test('an answer that reaches the limit says that its end is missing', async () => {
  await writeFile(join(modelsDir, 'wordy.gguf'), createHeader({}));
  const model: RuntimeModel = {
    ...{ sizeBytes: 0, gpuLayers: 0, trainContextSize: 8192, general: {} },
    countTokens: async () => 1,
    openSession: async () => ({
      // Hands over its text as a whole, without pieces, which is why `done` is the only event
      // below.
      prompt: async () => ({ text: 'Once upon a', isTruncated: true }),
      close: async () => {},
    }),
    dispose: async () => {},
  };
  // Ignores the file and gives back the fake model. It lacks what `getStatus` needs, so that must
  // not be called on `wordy`.
  const runtime = { gpu: false, readFreeBytes: async () => 1024 ** 3, loadModel: async () => model };
  const wordy = createLocalInference(() => {}, modelsDir, { startRuntime: async () => runtime as never });
  await wordy.loadModel('wordy.gguf');
  const events: LocalChatEvent[] = [];
  const ask = [{ role: 'user', content: STORY }];
  await wordy.chatStream(
    ask,
    [],
    async () => '',
    (event) => events.push(event),
    AbortSignal.timeout(9000),
  );
  expect(events).toEqual([{ type: 'done', result: { text: 'Once upon a', truncated: true } }]);
  expect(await wordy.generateText(STORY)).toEqual({ text: 'Once upon a', isTruncated: true });
  await rm(join(modelsDir, 'wordy.gguf'));
});

test('a file that is no model for this version says so, and nothing stays loaded', async () => {
  await writeFile(join(modelsDir, 'frogs.gguf'), createHeader({ 'general.architecture': 'frogs' }));
  await expect(engine.loadModel('frogs.gguf')).rejects.toMatchObject({
    message: expect.stringMatching(/unknown model architecture: 'frogs'.*The file itself is fine\.$/),
    unsupportedArchitecture: true,
  });
  await rm(join(modelsDir, 'frogs.gguf'));
  // Once the file is gone, the message is about the missing file and no longer about its
  // architecture.
  await expect(engine.loadModel('frogs.gguf')).rejects.toThrow('Model file not found: frogs.gguf');
});

/** A model file without any weights. */
function createHeader(entries: Record<string, string>): Buffer {
  // Counts and lengths take eight bytes, lowest byte first.
  const count = (value: number) => {
    const bytes = Buffer.alloc(8);
    bytes.writeBigUInt64LE(BigInt(value));
    return bytes;
  };
  // The length goes before the letters: "frogs" becomes a count of 5 and five bytes, 13 in all.
  // Letters are counted, not bytes, so keys and values must be plain ASCII.
  const text = (value: string) => Buffer.concat([count(value.length), Buffer.from(value)]);
  const TEXT_TYPE = Buffer.from([8, 0, 0, 0]);
  const fields = Object.entries(entries).flatMap(([key, value]) => [text(key), TEXT_TYPE, text(value)]);
  const version = Buffer.from([3, 0, 0, 0]);
  // The order is fixed by the format: mark, version, number of tensors, number of fields, then the
  // fields. With no entries this makes 24 bytes.
  return Buffer.concat([
    Buffer.from('GGUF'),
    version,
    count(0),
    count(Object.keys(entries).length),
    ...fields,
  ]);
}
