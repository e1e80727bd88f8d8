import { expect, test } from 'vitest';
import type { LocalLoadEvent } from '#shared/graph/roundtable-run.js';
import type { DownloadedModel } from '../../../models/local-models/local-inference-types.js';
import type { ParticipantKey } from '../participants.js';
import { createLocalParticipant, type LocalParticipantServices } from './local-participant.js';

const FILES = ['tiny-kestrel.gguf', 'owl.gguf', 'kestrel.gguf'];

type Engine = NonNullable<LocalParticipantServices['localInference']>;

function openEngine({
  files = FILES,
  loaded = '',
  ...rest
}: { files?: string[]; loaded?: string } & Partial<Engine> = {}) {
  const loads: string[] = [];
  const prompts: string[] = [];
  const engine = {
    getStatus: async () => ({ loaded: loaded !== '', modelName: loaded || null }),
    listModels: async () => files.map((filename) => ({ filename, name: filename }) as DownloadedModel),
    async loadModel(filename: string) {
      loads.push(filename);
      await new Promise(setImmediate);
      loaded = filename;
    },
    async simpleGenerate(prompt: string) {
      prompts.push(prompt);
      return 'Hoo.';
    },
    ...rest,
  };
  const runLocalParticipant = createLocalParticipant({
    debugLog: () => {},
    settingsManager: { getSettings: () => ({ lumoraLocalBaseModel: 'kestrel.gguf' }) as never },
    localInference: engine as unknown as Engine,
  });
  async function run(participants: ParticipantKey[] = ['local']) {
    const events: LocalLoadEvent[] = [];
    const messages = [
      { role: 'system', content: 'Be brief.' },
      { role: 'assistant', content: 'Hello.' },
      { role: 'user', content: [{ type: 'text', text: 'Who?' }] },
    ];
    const outcome = await runLocalParticipant(messages, new Set(participants), {
      onLoad: (event) => events.push(event),
    });
    return { outcome, events };
  }
  return { run, loads, prompts };
}

test('two roundtables that find no model share one load, of the first model that fits', async () => {
  const { run, loads, prompts } = openEngine();
  const both = await Promise.all([run(['grok', 'claude', 'gpt', 'local']), run()]);
  const modelName = 'tiny-kestrel.gguf';
  for (const { outcome, events } of both) {
    expect(outcome).toEqual({ ok: true, modelName, text: 'Hoo.' });
    expect(events).toEqual([
      { state: 'loading', modelName },
      { state: 'loaded', modelName },
    ]);
  }
  expect(loads).toEqual([modelName]);
  expect(prompts[0]).toContain(`Your model is: ${modelName}.`);
  expect(prompts[0]).toContain('Other participants in this round: Claude, GPT, and Grok.');
  expect(prompts[0]).toMatch(/\n\nBe brief\.\n\nAssistant: Hello\.\n\nUser: Who\?$/);
  expect(prompts[1]).toContain('You are the sole participant in this round;');
});

test('a model that is loaded answers, whichever it is', async () => {
  const { run, loads } = openEngine({ loaded: 'owl.gguf' });
  expect(await run()).toEqual({ outcome: { ok: true, modelName: 'owl.gguf', text: 'Hoo.' }, events: [] });
  expect(loads).toEqual([]);
});

const fail = async () => {
  throw new Error('Out of memory');
};

test.each<[string, Parameters<typeof openEngine>[0], modelName: string, error: string, notice?: string]>([
  [
    'without a model',
    { files: [] },
    'local',
    'No local model downloaded. Download one in Tools → Local Models.',
    'No local model downloaded',
  ],
  ['with a broken load', { loadModel: fail }, 'local', 'Auto-load failed: Out of memory', 'Out of memory'],
  [
    'with a load that did nothing',
    { loadModel: async () => ({}) as never },
    'tiny-kestrel.gguf',
    'Failed to load local model',
    'Failed to load local model',
  ],
  ['with a broken engine', { getStatus: fail }, 'local', 'getStatus failed: Out of memory'],
  ['with a broken answer', { loaded: 'owl.gguf', simpleGenerate: fail }, 'local', 'Out of memory'],
])('%s, the participant tells why it is silent', async (_case, engine, modelName, error, notice) => {
  const { outcome, events } = await openEngine(engine).run();
  expect(outcome).toEqual({ ok: false, modelName, error });
  expect(events.at(-1)).toEqual(notice && { state: 'failed', modelName, error: notice });
});
