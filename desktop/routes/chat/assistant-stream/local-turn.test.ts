import { beforeEach, expect, test } from 'vitest';
import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import type {
  DownloadedModel,
  LocalChatEvent,
  LocalInference,
  LocalInferenceStatus,
} from '../../../utils/models/local-models/local-inference-types.js';
import { IMAGE_READERS, startChatServer } from '../chat-test-server.js';

const IMAGE = { type: 'image', source: { type: 'base64', data: 'iVBORw0KGgo=' } };
const LOOK = { role: 'user', content: [{ type: 'text', text: 'Look' }, IMAGE] };

let loadedModel = 'other.gguf';
/** What the engine ends with. */
let lastEvent: LocalChatEvent = { type: 'done' };
const offered: string[][] = [];
const seen: { messages: ChatMessage[] }[] = [];

const services = {
  localInference: {
    getStatus: async () => ({ loaded: true, modelName: loadedModel }) as LocalInferenceStatus,
    listModels: async () =>
      [{ filename: 'big-Kestrel.gguf' }, { filename: 'Kestrel.gguf' }] as DownloadedModel[],
    async loadModel(filename) {
      loadedModel = filename;
      return { filename, gpuLayers: 0, sizeMB: 1, trainContextSize: null };
    },
    async chatStream(messages, tools, executeTool, writeEvent, _signal) {
      seen.push({ messages });
      offered.push(tools.map(({ name }) => name));
      const tool = { id: 'call_1', name: 'fs-read' };
      writeEvent({ type: 'tool-start', tool: { ...tool, args: {} } });
      const result = await executeTool('fs-read', {});
      writeEvent({ type: 'tool-result', tool, status: 'success', result });
      for (const text of ['Hello', ' there']) writeEvent({ type: 'assistantText', text });
      writeEvent(lastEvent);
    },
  } as LocalInference,
  ...IMAGE_READERS,
};

const names = [
  'fs-read',
  'memory-search',
  ...Array.from({ length: 25 }, (_, index) => `tool-${index}`),
  'write-self-note',
];
const chat = await startChatServer(
  Object.fromEntries(names.map((name) => [name, () => ({ name })])),
  services,
);
const bare = await startChatServer({}, {});
const broken = await startChatServer(
  {},
  {
    async getAllAvailableTools() {
      throw new Error('The tools are gone: openai-secret');
    },
  },
);

beforeEach(() => {
  loadedModel = 'other.gguf';
  lastEvent = { type: 'done' };
  chat.provider.reset();
  chat.settings.localModelTools = [];
  for (const list of [seen, offered, chat.savedTurns]) list.length = 0;
});

const ask = (filename: string, messages: ChatMessage[] = [{ role: 'user', content: 'Hi' }]) => {
  chat.settings.preferredModel = `local:${filename}`;
  return chat.stream('/chat/stream', { messages });
};

test('a local model answers in one piece, with its tools shown as they run', async () => {
  const tool = { id: 'call_1', name: 'fs-read' };
  expect(await ask('kestrel.gguf')).toEqual([
    { type: 'tool-start', tool: { ...tool, args: {} } },
    { type: 'tool-result', tool, status: 'success', result: { name: 'fs-read' } },
    { type: 'assistantText', text: 'Hello there' },
  ]);
  expect(loadedModel).toBe('Kestrel.gguf');
  expect(seen[0]?.messages[0]).toEqual({ role: 'system', content: expect.stringMatching(/^Current date/) });
  expect(chat.savedTurns).toMatchObject([{ assistantMessage: 'Hello there', provider: 'local' }]);
});

test('an answer says where its end is missing', async () => {
  const cutOff: LocalChatEvent = { type: 'done', result: { text: 'Hello there', truncated: true } };
  lastEvent = cutOff;
  expect((await ask('kestrel.gguf')).slice(-2)).toEqual([
    { type: 'assistantText', text: 'Hello there' },
    cutOff,
  ]);
  chat.provider.reply('Hello there', { outOfTokens: true });
  expect((await ask('seeing.gguf', [LOOK])).at(-1)).toEqual(cutOff);
});

test('a local model is offered few tools, chosen in the settings or a short list, and runs no other', async () => {
  await ask('kestrel.gguf');
  // It would make up what a tool answers that it reads of, but does not have.
  expect(seen[0]?.messages[0]?.content).not.toMatch(/self-note|keystone-/);
  chat.settings.localModelTools = names.slice(2);
  const [, { result }] = await ask('kestrel.gguf');
  expect(offered).toEqual([['fs-read', 'memory-search'], names.slice(2, 22)]);
  expect(result).toEqual({ error: 'fs-read may not be used here' });
});

test('a model that sees gets the picture, any other what can be read in it', async () => {
  chat.provider.reply('I see a sign.');
  expect(await ask('seeing.gguf', [LOOK])).toEqual([
    { type: 'vision-status', engine: 'sidecar', model: 'seeing.gguf', seeing: true },
    { type: 'assistantText', text: 'I see a sign.' },
  ]);
  const url = 'data:image/png;base64,iVBORw0KGgo=';
  expect(chat.provider.requests[0]?.body).toMatchObject({
    messages: [
      { role: 'system', content: expect.stringMatching(/^Current date/) },
      {
        role: 'user',
        content: [
          { type: 'text', text: 'Look' },
          { type: 'image_url', image_url: { url } },
        ],
      },
    ],
  });

  const [status] = await ask('kestrel.gguf', [LOOK]);
  expect(status).toEqual({ type: 'ocr-status', used: true, blocks: 1, confidence: 90 });
  expect(seen[0]?.messages.at(-1)?.content).toBe('A sign: Exit');
});

test('a vision server that fails leaves no half answer in front of the next', async () => {
  chat.provider.reply('I see a sign.', { breakdown: 'Out of memory' });
  const events = await ask('seeing.gguf', [LOOK]);
  expect(events.slice(1, 3)).toMatchObject([
    { type: 'vision-status', engine: 'fallback', error: expect.stringMatching(/^Out of memory/) },
    { type: 'ocr-status' },
  ]);
  expect(events.at(-1)).toEqual({ type: 'assistantText', text: 'Hello there' });

  // Nobody else may run its tools once more.
  chat.provider.reply(['I see ', { tool: 'fs-read' }]);
  chat.provider.fail(500, 'Out of memory');
  expect((await ask('seeing.gguf', [LOOK])).slice(1)).toMatchObject([
    { type: 'tool-start' },
    { type: 'tool-result' },
    { type: 'error', error: expect.stringContaining('Out of memory') },
    { type: 'assistantText', text: 'I see ' },
  ]);
});

test('without a local engine, and when anything else breaks, the stream says so and ends', async () => {
  bare.settings.preferredModel = 'local:kestrel.gguf';
  expect(await bare.stream('/chat/stream', {})).toEqual([
    { type: 'error', error: 'Local inference engine is not available in this build.' },
  ]);
  expect(await broken.stream('/chat/stream', {})).toEqual([
    { type: 'error', error: 'The tools are gone: [key]' },
  ]);
  expect(broken.savedTurns).toEqual([]);
});
