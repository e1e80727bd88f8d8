import { beforeEach, expect, test } from 'vitest';
import type { ChatMessage } from '../../models/chat/chat-messages.js';
import type {
  DownloadedModel,
  LocalInferenceStatus,
} from '../../models/local-models/local-inference-types.js';
import { DEFAULT_LOCAL_TOOLS, listLumoraLocalTools } from './local-model-tools.js';
import type { LocalServices } from './local-turn.js';
import { startTestTurns } from './test-turns.js';
import type { StreamTurnOptions } from './turn-types.js';

const { play: playTurn, provider, settings } = await startTestTurns();

const engine = {
  loaded: '',
  loads: 0,
  /** What the tools gave to the model. */
  results: [] as string[],
  prompts: [] as { messages: ChatMessage[]; tools: string[] }[],
};

const services: LocalServices = {
  localInference: {
    getStatus: async () =>
      ({ loaded: engine.loaded !== '', modelName: engine.loaded || null }) as LocalInferenceStatus,
    listModels: async () =>
      [{ filename: 'Kestrel-Q4.gguf' }, { filename: 'seeing.gguf' }] as DownloadedModel[],
    async loadModel(filename) {
      engine.loads += 1;
      engine.loaded = filename;
      return { filename, gpuLayers: 0, sizeMB: 1, trainContextSize: null };
    },
    async chatStream(messages, tools, executeTool, onEvent) {
      engine.prompts.push({ messages, tools: tools.map(({ name }) => name) });
      onEvent({ type: 'assistantText', text: 'I write it.' });
      // The engine may have several run at once.
      const names = ['fs-read', 'write_file_content', 'write_file_content', 'write_file_content'];
      const calls = names.map((name) => executeTool(name, {}).catch(({ message }) => `Error: ${message}`));
      engine.results = (await Promise.all(calls)) as string[];
      onEvent({ type: 'assistantText', text: 'Done' });
      onEvent({ type: 'assistantText', text: '.' });
      onEvent({ type: 'error', error: 'Out of memory' });
    },
  },
  ocr: {
    async ocrDataUrl(dataUrl) {
      const read = { wordCount: 1, preprocessed: true, durationMs: 1, meanConfidence: 87 };
      return { ...read, text: dataUrl === 'data:blank' ? '' : 'Exit', ok: dataUrl !== 'data:broken' };
    },
    buildOcrSystemNote: (text) => ` It says ${text}.`,
    buildNoTextNote: () => ' It says nothing.',
  },
  visionSidecar: {
    isVisionModel: (filename) => filename === 'seeing.gguf',
    isInstalled: () => true,
    ensureStarted: async () => ({ port: 0, baseURL: provider.baseUrls.openai, reused: false }),
  },
};

beforeEach(() => void Object.assign(engine, { loaded: '', loads: 0, results: [], prompts: [] }));

const play = (model: string, options: Partial<StreamTurnOptions> = {}, context = services) =>
  playTurn(
    {
      model: `local:${model}`,
      tools: ['run_command', 'write_file_content', 'add_note', 'fs-read'].map((name) => ({ name })),
      executeTool: async (name) => (name === 'fs-read' ? 'Tea' : { error: 'Disk full' }),
      ...options,
    },
    context,
  );

test('a local model has its tools run like any other, and hears of their failures', async () => {
  let freeSpace = 0;
  const turn = await play('kestrel', {
    async executeTool(name) {
      if (name === 'fs-read') return 'Tea';
      freeSpace += 1;
      return freeSpace > 1 ? 'Saved' : { error: 'Disk full' };
    },
  });
  expect(turn).toMatchObject({
    provider: 'local',
    model: 'kestrel',
    assistantText: 'I write it.\n\nDone.',
    toolCalls: [
      { name: 'fs-read', result: 'Tea', status: 'success', textPosAtCall: 11 },
      { name: 'write_file_content', status: 'error', textPosAtCall: 11 },
      { name: 'write_file_content', status: 'success' },
    ],
    usage: { calls: 1, inputTokens: 0 },
    error: 'Out of memory',
  });
  expect(engine.results).toEqual([
    'Tea',
    'Error: {"error":"Disk full"}',
    'Saved',
    expect.stringContaining('NOT run again'),
  ]);
  expect(engine.prompts).toEqual([
    {
      messages: [
        { role: 'system', content: 'Be brief.' },
        { role: 'user', content: 'Note it' },
      ],
      tools: ['write_file_content', 'fs-read'],
    },
  ]);
  engine.loaded = 'Kestrel-Q4.gguf';
  await play('kestrel');
  expect(engine.loads).toBe(1);
});

test.each([
  ['the usual choice, which is made for the canvas', DEFAULT_LOCAL_TOOLS, 11],
  ['a choice of their own', ['memory-search', 'fs-read'], 3],
])('as Lumora it gets the tools of her screen beside %s', async (_case, saved, count) => {
  const localToolNames = listLumoraLocalTools([...saved], ['add_note']);
  expect(localToolNames).toHaveLength(count);
  const tools = ['memory-search', 'fs-write', 'add_note'].map((name) => ({ name }));
  await play('kestrel', { tools, localToolNames });
  expect(engine.prompts[0]?.tools).toEqual(['memory-search', 'add_note']);
});

test('an answer that broke off is known as such', async () => {
  const localInference: LocalServices['localInference'] = {
    ...services.localInference!,
    async chatStream(_messages, _tools, _executeTool, onEvent) {
      onEvent({ type: 'assistantText', text: 'I wr' });
      onEvent({ type: 'done', result: { text: 'I wr', truncated: true } });
    },
  };
  const turn = await play('kestrel', {}, { localInference });
  expect(turn).toMatchObject({ assistantText: 'I wr', stopReason: 'truncated' });
});

test('a local model is offered the first twenty tools that the user has chosen', async () => {
  settings.localModelTools = [
    ...Array.from({ length: 19 }, (_, index) => `tool-${index}`),
    'add_note',
    'fs-read',
  ];
  await play('kestrel');
  settings.localModelTools = ['run_command'];
  await play('kestrel');
  expect(engine.prompts.map((prompt) => prompt.tools)).toEqual([['add_note'], []]);
});

test.each([
  ['data:text', 'Be brief. It says Exit.', { used: true, confidence: 87, chars: 4 }],
  ['data:blank', 'Be brief. It says nothing.', { used: false, reason: 'no-text' }],
  ['data:broken', /cannot see images/, { used: false, reason: 'engine-unavailable' }],
])('a picture at %s is told in words', async (dataUrl, system, status) => {
  const { events } = await play('kestrel', { attachedImage: { dataUrl } });
  expect(events[0]).toEqual({ type: 'ocr-status', ...status });
  expect(engine.prompts[0]?.messages[0]?.content).toEqual(expect.stringMatching(system));
});

test('a model that sees answers through the vision server, which nobody replaces in the middle', async () => {
  const attachedImage = { dataUrl: 'data:image/png;base64,iVBORw0KGgo=' };
  provider.reply('A sign.');
  const seen = await play('seeing.gguf', { attachedImage });
  expect(seen).toMatchObject({ provider: 'local', model: 'seeing.gguf', assistantText: 'A sign.' });
  expect(seen.events[0]).toEqual({
    type: 'vision-status',
    engine: 'sidecar',
    model: 'seeing.gguf',
    seeing: true,
  });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('iVBORw0KGgo=');

  provider.reply([{ tool: 'fs-read' }, { tool: 'add_note' }]);
  provider.fail(500, 'Out of order');
  expect(await play('seeing.gguf')).toMatchObject({
    toolCalls: [{ status: 'success' }, { result: 'add_note may not be used here', status: 'error' }],
    error: expect.stringContaining('Out of order'),
  });
  expect(engine.prompts).toEqual([]);

  provider.fail(500, 'Out of order');
  const replaced = await play('seeing.gguf');
  expect(replaced.assistantText).toBe('I write it.\n\nDone.');
  expect(replaced.events[1]).toMatchObject({ type: 'vision-status', engine: 'fallback' });
});

test('a model that cannot be loaded is said to be so', async () => {
  expect((await play('gone')).error).toBe(
    'Local model "gone" isn\'t downloaded. Get it from Tools > Local Models.',
  );
  const loadModel = () => Promise.reject(new Error('Damaged file'));
  const broken = { localInference: { ...services.localInference!, loadModel } };
  expect((await play('kestrel', {}, broken)).error).toBe('Local model load failed: Damaged file');
});
