import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelsAnswer } from '#shared/models/provider-health.js';
import { AVAILABLE_MODELS, MODEL_PRESETS } from '../../config/constants.js';
import { startTestServer } from '../../server/test-server.js';
import { Settings } from '../../settings/settings.js';
import type { DownloadedModel } from '../../utils/models/local-models/local-inference-types.js';
import { createProviderClients } from '../../utils/models/providers/provider-clients.js';
import { createHealthRoutes } from './index.js';
import { pickClosestEnabled, resolvePresetModels } from './preset-models.js';

const dir = await mkdtemp(join(tmpdir(), 'models-'));
afterAll(() => rm(dir, { recursive: true }));
const asItIs = (value: string) => value;
const settings = new Settings({
  userDataDir: dir,
  dataRoot: dir,
  encryption: { unlockLocalKey: async () => {}, encryptLocal: asItIs, decryptLocal: asItIs },
});

let downloaded: { filename: string; name: string; sizeMB: number; isLoaded: boolean }[] | Error = [];
const localInference = {
  async listModels() {
    if (downloaded instanceof Error) throw downloaded;
    return downloaded as DownloadedModel[];
  },
};
const api = await startTestServer(
  createHealthRoutes({
    settingsManager: settings,
    debugLog: () => {},
    localInference,
    setLocalKeyAside: async () => {},
    providers: createProviderClients({ getSettings: () => settings.getSettings() }),
  }),
);

beforeEach(async () => {
  downloaded = [];
  await settings.resetSettings();
});

const models = ['best', 'good', 'fair', 'cheap'].map((id) => ({
  id,
  displayName: id,
  tier: 'standard' as const,
}));

test.each<[target: string, enabled: string[], prefersCheaper: boolean, pick: string | null]>([
  ['good', ['best', 'good'], true, 'good'],
  ['good', ['best', 'fair'], true, 'fair'],
  ['good', ['best', 'fair'], false, 'best'],
  ['cheap', ['best', 'good'], false, 'good'],
  ['gone', ['cheap', 'fair'], true, 'fair'],
  ['good', ['elsewhere'], true, null],
])(
  'in place of %s, with %j enabled (cheaper first: %s), comes %s',
  (target, enabled, prefersCheaper, pick) => {
    expect(pickClosestEnabled(models, target, enabled, prefersCheaper)).toBe(pick);
  },
);

test('a preset replaces only the models that the user switched off', () => {
  const enabledModels = { google: ['gemini-3.5-flash', 'gemini-2.5-flash'], openai: ['custom-model'] };
  const { budget } = MODEL_PRESETS;
  expect(resolvePresetModels(budget, enabledModels, 'budget')).toMatchObject({
    openai: 'gpt-5.6-luna',
    anthropic: 'claude-haiku-4-5',
    google: 'gemini-2.5-flash',
    xai: 'grok-4.3',
  });
  expect(resolvePresetModels(budget, enabledModels, 'quality').google).toBe('gemini-3.5-flash');
});

test('a new user sees every model enabled, and local ones only once they are downloaded', async () => {
  const { body } = await api.get('/health/models');
  expect(Object.keys(body.catalog)).toEqual(CLOUD_PROVIDERS);
  const listed = Object.values(body.catalog as ModelsAnswer['catalog']).flat();
  expect(listed).toHaveLength(Object.values(AVAILABLE_MODELS).flat().length);
  expect(listed.every((model) => model.enabled)).toBe(true);
  expect(body).toMatchObject({
    hasCustomSelection: false,
    activePreset: null,
    preferredModel: 'claude-sonnet-4-6',
  });
  expect(Object.keys(body.presets)).toEqual(['quality', 'balanced', 'budget']);

  downloaded = [{ filename: 'a.gguf', name: 'A', sizeMB: 10, isLoaded: false }];
  await api.post('/health/preferred-model', { modelId: 'local:a.gguf' });
  const local = {
    id: 'local:a.gguf',
    displayName: 'A (local)',
    tier: 'local',
    sizeMB: 10,
    enabled: true,
    active: true,
  };
  expect((await api.get('/health/models')).body.catalog.local).toEqual([local]);

  downloaded = new Error('folder not readable');
  expect((await api.get('/health/models')).body.catalog).not.toHaveProperty('local');
});

test('until the user chooses, the preferred model is one that they have a key for', async () => {
  await settings.saveSettings({ googleApiKey: 'g' });
  const { catalog, preferredModel }: ModelsAnswer = (await api.get('/health/models')).body;
  expect(catalog.google.map(({ id }) => id)).toContain(preferredModel);
});

const toggle = (provider: unknown, modelId: unknown, enabled: boolean) =>
  api.post('/health/models/toggle', { provider, modelId, enabled });

test('switching the default model off moves the default to its nearest neighbour', async () => {
  await settings.saveSettings({ xaiModel: 'grok-4.5' });
  const { body } = await toggle('xai', 'grok-4.5', false);
  expect(body).toMatchObject({ success: true, newDefault: 'grok-4.6' });
  expect(body.enabledModels.xai).not.toContain('grok-4.5');
  expect(body.enabledModels.openai).toHaveLength(AVAILABLE_MODELS.openai.length);
  expect(settings.getSettings().xaiModel).toBe('grok-4.6');

  // Gemini 3 Pro stands nearer, but it has ended, and who was switched off answers for it.
  expect((await toggle('google', 'gemini-3.1-pro-preview', false)).body.newDefault).toBe('gemini-3.8-flash');
  expect((await toggle('xai', 'grok-2', false)).body).not.toHaveProperty('newDefault');
  const { enabledModels } = (await toggle('xai', 'custom-model', true)).body;
  expect(enabledModels.xai.at(-1)).toBe('custom-model');
  expect((await toggle('xai', 'grok-3', true)).body.enabledModels).toEqual(enabledModels);
});

test('a preferred model that is switched off is not used any further', async () => {
  await settings.saveSettings({ enabledModels: { xai: ['grok-4.6', 'grok-3'] } });
  await api.post('/health/preferred-model', { modelId: 'grok-4.6' });
  await toggle('xai', 'grok-4.6', false);
  const { preferredModel, chatModel, xaiModel } = settings.getSettings();
  expect([preferredModel, chatModel, xaiModel]).toEqual(['grok-3', 'grok-3', 'grok-3']);
});

test('the last enabled model of a provider stays on', async () => {
  await settings.saveSettings({ enabledModels: { xai: ['grok-3'] } });
  expect(await toggle('xai', 'grok-3', false)).toEqual({
    status: 400,
    body: { error: 'At least one model must remain enabled per provider' },
  });
  expect(settings.getSettings().enabledModels).toEqual({ xai: ['grok-3'] });
});

test('an applied preset is the active one, also where a disabled model was replaced', async () => {
  await toggle('anthropic', 'claude-haiku-4-5', false);
  const { body } = await api.post('/health/preset', { preset: 'budget' });
  expect(body).toMatchObject({
    success: true,
    preset: 'budget',
    models: { anthropicModel: 'claude-sonnet-4-6' },
  });
  expect(settings.getSettings()).toMatchObject(body.models);
  expect((await api.get('/health/models')).body.activePreset).toBe('budget');
  // As it was stored when the preset still named a model that has ended since.
  await settings.saveSettings({ xaiModel: 'grok-build-0.1' });
  expect((await api.get('/health/models')).body.activePreset).toBe('budget');
});

test('the preferred model becomes the default of its provider', async () => {
  const preferred = { preferredModel: 'grok-4.3', chatModel: 'grok-4.3' };
  const { body } = await api.post('/health/preferred-model', { modelId: 'grok-4.3' });
  expect(body).toEqual({
    success: true,
    preferredModel: 'grok-4.3',
    updates: { ...preferred, xaiModel: 'grok-4.3' },
  });
  expect(settings.getSettings()).toMatchObject(body.updates);
  expect((await api.post('/health/preferred-model', { modelId: 'custom' })).body.updates).toEqual({
    preferredModel: 'custom',
    chatModel: 'custom',
  });
});

test('background processing offers each model once, cheap ones first, of providers with a key', async () => {
  await settings.saveSettings({ googleApiKey: 'g', xaiApiKey: 'x', openaiApiKey: ' ' });
  downloaded = [{ filename: 'a.GGUF', name: '', sizeMB: 10, isLoaded: true }];
  const { body } = await api.get('/health/processing-model');
  expect(body.models.map((model: { id: string }) => model.id)).toEqual([
    'gemini-3.5-flash-lite',
    'grok-4.3',
    'gemini-3.8-flash',
    'grok-4.20-0309-reasoning',
    'gemini-3.1-pro-preview',
    'grok-4.6',
  ]);
  expect(body).toMatchObject({
    current: 'gemini-3.5-flash-lite',
    localModels: [{ filename: 'a.GGUF', name: 'a', sizeMB: 10, isLoaded: true }],
    useLocalProcessing: false,
    localProcessingModel: null,
  });
  expect(settings.getSettings().processingModel).toBe('gemini-3.5-flash-lite');

  const updates = { modelId: 'local:a.GGUF', useLocalProcessing: true, localProcessingModel: 'a.GGUF' };
  await api.post('/health/processing-model', updates);
  const changed = (await api.get('/health/processing-model')).body;
  expect(changed).toMatchObject({
    current: 'local:a.GGUF',
    useLocalProcessing: true,
    localProcessingModel: 'a.GGUF',
  });
  expect(changed.models).toHaveLength(6);
});

test('the background model that is shown is one that the user has a key for', async () => {
  expect((await api.get('/health/processing-model')).body).toMatchObject({ models: [] });
  await settings.saveSettings({ anthropicApiKey: 'a', anthropicModel: 'claude-opus-5' });
  const { body } = await api.get('/health/processing-model');
  expect(body.current).toBe('claude-opus-5');
  expect(body.models.map((model: { provider: string }) => model.provider)).not.toContain('google');
});

test('a processing preset takes the cheapest provider with a key and leaves the local model', async () => {
  const noProvider = { status: 400, body: { error: 'No configured cloud provider to apply a preset to.' } };
  expect(await api.post('/health/processing-preset', { preset: 'balanced' })).toEqual(noProvider);
  // The first is sealed under another machine's key, so its provider could not answer.
  const keys = { googleApiKey: 'v1:sealed', xaiApiKey: 'x', anthropicApiKey: 'a' };
  await settings.saveSettings({ ...keys, useLocalProcessing: true });
  const { body } = await api.post('/health/processing-preset', { preset: 'balanced' });
  expect(body).toEqual({
    success: true,
    preset: 'balanced',
    provider: 'xai',
    modelId: 'grok-4.20-0309-reasoning',
  });
  expect(settings.getSettings()).toMatchObject({ processingModel: body.modelId, useLocalProcessing: false });
});

test.each([
  ['preset', { preset: 'constructor' }, 'Unknown preset: constructor'],
  ['processing-preset', undefined, 'Unknown preset: undefined'],
  ['processing-model', { modelId: { id: 'gpt-5' } }, 'No updates provided'],
  ['preferred-model', { modelId: ['gpt-5'] }, 'modelId required'],
  ['models/toggle', { provider: 'openai', enabled: true }, 'provider and modelId required'],
])('%s refuses %j', async (route, body, error) => {
  expect(await api.post(`/health/${route}`, body)).toEqual({ status: 400, body: { error } });
});
