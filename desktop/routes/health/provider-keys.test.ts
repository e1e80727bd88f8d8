import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { startTestServer } from '../../server/test-server.js';
import { Settings } from '../../settings/settings.js';
import { createHeadlessShell } from '../../shell/headless-shell.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createProviderClients } from '../../utils/models/providers/provider-clients.js';
import { createUsageLog } from '../../utils/models/usage-log/usage-log.js';
import { createEncryptionUtils } from '../../utils/system/encryption/local-encryption.js';
import { createHealthRoutes } from './index.js';

const dir = await mkdtemp(join(tmpdir(), 'health-'));
const encryption = createEncryptionUtils({
  userDataDir: dir,
  credentials: createHeadlessShell().credentials,
});
const { setLocalKeyAside } = encryption;
const settings = new Settings({ userDataDir: dir, dataRoot: dir, encryption });
const usageLog = createUsageLog({ debugLog: () => {}, getProfileDir: () => dir });
const fake = await startFakeProvider();
afterAll(async () => {
  await fake.stop();
  await rm(dir, { recursive: true });
});

const providers = createProviderClients({
  getSettings: () => settings.getSettings(),
  baseUrls: fake.baseUrls,
});
const api = await startTestServer(
  createHealthRoutes({
    settingsManager: settings,
    debugLog: () => {},
    usageLog,
    providers,
    setLocalKeyAside,
  }),
);

beforeEach(async () => {
  await settings.resetSettings();
  fake.reset();
});

const KEYS = {
  openai: 'sk-secret-openai',
  anthropic: 'sk-ant-secret-anthropic',
  google: 'AI-secret-google',
  xai: 'xai-secret',
};

const saveKey = (provider: unknown, key: unknown) => api.post('/health/save-key', { provider, key });

test('a saved key is reported, never shown, and gone after an empty one', async () => {
  expect(await saveKey('openai', KEYS.openai)).toEqual({ status: 200, body: { success: true } });
  await saveKey('tavily', 'tvly-secret');
  expect(await readFile(join(dir, 'settings.json'), 'utf8')).not.toContain('secret');

  const { body } = await api.get('/health/providers');
  expect(Object.keys(body.providers)).toEqual(CLOUD_PROVIDERS);
  expect(body.providers.openai).toMatchObject({ hasKey: true, keyPreview: 'sk-****...', model: 'gpt-5.4' });
  expect(body.providers.xai).toMatchObject({ hasKey: false, keyPreview: '' });
  expect(body.optional.tavily).toMatchObject({ hasKey: true, keyPreview: 'tvly-****...' });
  expect(JSON.stringify(body)).not.toContain('secret');

  await saveKey('openai', '');
  expect((await api.get('/health/providers')).body.providers.openai.hasKey).toBe(false);
});

test('a key that was just removed can be taken back, unless there is a newer one', async () => {
  const takeBack = () => api.post('/health/restore-key', { provider: 'openai' });
  await saveKey('openai', KEYS.openai);
  await saveKey('openai', '');
  expect(await takeBack()).toEqual({ status: 200, body: { success: true } });
  expect(settings.getSettings().openaiApiKey).toBe(KEYS.openai);

  await saveKey('openai', '');
  await saveKey('openai', 'sk-newer');
  expect(await takeBack()).toMatchObject({ status: 404 });
  expect(settings.getSettings().openaiApiKey).toBe('sk-newer');
});

test('where the keyring is lost, keys pass for no more than unreadable, and a new one takes a clear yes', async () => {
  const userDataDir = join(dir, 'lost');
  const startAnew = async () => {
    const encryption = createEncryptionUtils({
      userDataDir,
      credentials: createHeadlessShell().credentials,
    });
    const settingsManager = new Settings({ userDataDir, dataRoot: dir, encryption });
    const { setLocalKeyAside } = encryption;
    return startTestServer(
      createHealthRoutes({ settingsManager, debugLog: () => {}, providers, setLocalKeyAside }),
    );
  };
  await (await startAnew()).post('/health/save-key', { provider: 'openai', key: KEYS.openai });

  const { get, post } = await startAnew();
  const readKeys = async () => (await get('/health/providers')).body.providers;
  expect((await readKeys()).openai).toMatchObject({ hasKey: false, isKeyUnreadable: true });
  const newKey = { provider: 'xai', key: KEYS.xai };
  expect(await post('/health/save-key', newKey)).toMatchObject({ status: 409 });
  expect(await post('/health/save-key', { ...newKey, replacesLocalKey: true })).toMatchObject({
    status: 200,
  });
  expect(await readKeys()).toMatchObject({ openai: { isKeyUnreadable: true }, xai: { hasKey: true } });
  expect(await readdir(userDataDir)).toContainEqual(expect.stringMatching(/^\.local\.key\.enc\.unreadable-/));
});

test.each([
  ['nobody', 'key', 'Unknown provider: nobody'],
  ['constructor', 'key', 'Unknown provider: constructor'],
  ['openai', { key: 'in the clear' }, 'key must be text'],
])('refuses to save for %s the key %j', async (provider, key, error) => {
  expect(await saveKey(provider, key)).toEqual({ status: 400, body: { error } });
});

test.each([
  ['openai', '/v1/chat/completions', { model: 'gpt-5.4', max_completion_tokens: 1 }, 'gpt-5.4'],
  ['openai', '/v1/responses', { model: 'gpt-5.4-pro' }, 'gpt-5.4-pro'],
  ['xai', '/v1/chat/completions', { model: 'grok-4.3', max_completion_tokens: 1 }, 'grok-4.3'],
  ['anthropic', '/v1/messages', { model: 'claude-opus-4-8', max_tokens: 1 }, 'claude-opus-4-8-1m'],
  [
    'google',
    '/v1beta/models/gemini-2.5-flash:generateContent',
    { generationConfig: { maxOutputTokens: 1 } },
    'gemini-2.5-flash',
  ],
] as const)(
  'a test of %s asks for one token and shows in the ledger',
  async (provider, path, sent, model) => {
    await settings.saveSettings({ [`${provider}Model`]: model, [`${provider}ApiKey`]: KEYS[provider] });
    const { status, body } = await api.post(`/health/test/${provider}`);
    expect({ status, body }).toMatchObject({ status: 200, body: { ok: true, model } });
    expect(fake.requests).toMatchObject([{ path, body: sent }]);
    const beta = fake.requests[0]?.headers['anthropic-beta'];
    expect(beta).toBe(provider === 'anthropic' ? 'context-1m-2025-08-07' : undefined);
    const [entry] = await usageLog.listEntries();
    expect(entry).toMatchObject({ provider, model: fake.requests[0]?.model, feature: 'health-check' });
    expect(entry?.usage.inputTokens).toBeGreaterThan(0);
  },
);

test.each([
  [400, 'Incorrect API key provided', { ok: false, error: expect.stringContaining('Invalid API key.') }],
  [
    400,
    'API key not valid. Please pass a valid API key.',
    { ok: false, error: expect.stringContaining('Invalid') },
  ],
  [429, 'Too many requests', { ok: false, error: expect.stringContaining('Rate limited.') }],
  [402, 'Payment required', { ok: false, error: expect.stringContaining('Billing issue.') }],
  [404, 'No such model', { ok: false, error: expect.stringContaining('Model "gemini-3.1-pro-preview" not') }],
  [400, 'Could not finish the message', { ok: true, detail: 'Connected' }],
  [401, 'Who are you?', { ok: false, error: expect.stringContaining('Invalid API key.') }],
  [500, 'Something odd', { ok: false, error: expect.stringContaining('Something odd ([key]) (Wait') }],
])('a provider that answers %i "%s" is explained, without the key', async (status, message, answer) => {
  await saveKey('google', KEYS.google);
  fake.fail(status, `${message} (${KEYS.google})`);
  const { body, ...rest } = await api.post('/health/test/google');
  expect({ ...rest, body }).toMatchObject({ status: 200, body: answer });
  expect(JSON.stringify(body)).not.toContain(KEYS.google);
});

test('an account without credit is not told to wait', async () => {
  await saveKey('openai', KEYS.openai);
  const error = { message: 'You exceeded your current quota', code: 'insufficient_quota' };
  fake.replyRaw({ error }, { status: 429 });
  fake.replyRaw({ error }, { status: 429 });
  fake.replyRaw({ error }, { status: 429 });
  const { body } = await api.post('/health/test/openai');
  expect(body).toMatchObject({ ok: false, error: expect.stringContaining('Billing issue.') });
});

test('the time it takes to load a library does not count as latency', async () => {
  const clock = createTestClock();
  let loadingMs = 5000;
  const slowToLoad = {
    ...providers,
    async openai() {
      await clock.advance(loadingMs);
      loadingMs = 0;
      return providers.openai();
    },
  };
  const slow = await startTestServer(
    createHealthRoutes({
      settingsManager: settings,
      debugLog: () => {},
      providers: slowToLoad,
      clock,
      setLocalKeyAside,
    }),
  );
  await saveKey('openai', KEYS.openai);
  expect((await slow.post('/health/test/openai')).body).toMatchObject({ ok: true, latencyMs: 0 });
});

test.each(['openai', 'anthropic', 'google'] as const)(
  'a test of %s that is never answered comes to an end',
  async (provider) => {
    const clock = createTestClock();
    const patient = await startTestServer(
      createHealthRoutes({
        settingsManager: settings,
        debugLog: () => {},
        providers,
        clock,
        setLocalKeyAside,
      }),
    );
    await saveKey(provider, KEYS[provider]);
    fake.reply('Late', { delayMs: 5000 });
    const answer = patient.post(`/health/test/${provider}`);
    await vi.waitUntil(() => fake.requests.length > 0);
    await clock.advance(60_000);
    expect((await answer).body).toMatchObject({
      ok: false,
      error: 'Connection timed out. Check your internet connection.',
    });
  },
);

test('nothing is sent without a usable key, nor to an unknown provider', async () => {
  const noKey = { status: 200, body: { ok: false, error: 'No API key configured' } };
  await settings.saveSettings({ openaiApiKey: '  ', anthropicApiKey: 'v1:sealed:under:another-key' });
  expect(await api.post('/health/test/openai')).toEqual(noKey);
  expect(await api.post('/health/test/anthropic')).toEqual(noKey);
  expect(await api.post('/health/test/tavily')).toEqual({
    status: 400,
    body: { ok: false, error: 'Unknown provider: tavily' },
  });
  expect(fake.requests).toEqual([]);
});

test('a provider that cannot be reached reads as a connection problem', async () => {
  const providers = createProviderClients({
    getSettings: () => ({ openaiApiKey: KEYS.openai, googleApiKey: KEYS.google }),
    baseUrls: { openai: 'http://127.0.0.1:1/v1', google: 'http://127.0.0.1:1' },
  });
  const offline = await startTestServer(
    createHealthRoutes({ settingsManager: settings, debugLog: () => {}, providers, setLocalKeyAside }),
  );
  for (const provider of ['openai', 'google']) {
    const { body } = await offline.post(`/health/test/${provider}`);
    expect(body).toMatchObject({
      ok: false,
      error: expect.stringContaining('Check your internet connection'),
    });
  }
});
