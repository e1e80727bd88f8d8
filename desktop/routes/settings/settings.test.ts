import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../../server/test-server.js';
import { Settings } from '../../settings/settings.js';
import { createSettingsRoutes } from './index.js';

const root = mkdtempSync(join(tmpdir(), 'settings-routes-'));
afterAll(() => rmSync(root, { recursive: true }));

const HOUR_MS = 60 * 60 * 1000;
const clock = createTestClock();
const inHours = (hours: number) => new Date(clock.now() + hours * HOUR_MS).toISOString();

const diagnosticsLogsDir = join(root, 'logs');
const summary = join(diagnosticsLogsDir, 'conversation-diagnostic-summary.json');
const reportDiagnosticsError = vi.fn();
let isLocked = false;
const settings = new Settings({
  userDataDir: join(root, 'application'),
  dataRoot: join(root, 'data'),
  encryption: {
    unlockLocalKey: async () => {},
    encryptLocal(value) {
      if (isLocked) throw new Error('no key');
      return `v1:${value}`;
    },
    decryptLocal: (value) => (isLocked ? '' : value.replace('v1:', '')),
  },
});
const createRoutes = () =>
  createSettingsRoutes({
    settingsManager: settings,
    getPort: () => 8765,
    KESTRELBAY_ROOT: join(root, 'data'),
    diagnosticsLogsDir,
    activeProfileId: 'ada',
    refreshDevLogsFlag: () => {},
    reportDiagnosticsError,
    clock,
  });
const api = await startTestServer(createRoutes());

beforeEach(async () => {
  isLocked = false;
  await settings.resetSettings();
  rmSync(diagnosticsLogsDir, { recursive: true, force: true });
  mkdirSync(diagnosticsLogsDir);
  writeFileSync(summary, '{}');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

test('keys go in and never come out; the mask that the screen sends back leaves them alone', async () => {
  await api.post('/settings', { apiKeys: { openai: 'sk-first-1234', xai: 'short' } });
  const { body } = await api.get('/settings');
  expect(body.apiKeys).toMatchObject({ openai: '••••••••', anthropic: '', google: '', xai: '••••••••' });

  await api.post('/settings', { apiKeys: { ...body.apiKeys, google: ' ' } });
  await api.post('/settings/keys', { xaiApiKey: '', anthropicApiKey: 'sk-second-5678' });
  expect((await api.get('/settings/keys')).body.keys).toMatchObject({
    openai: { configured: true, last4: '1234' },
    anthropic: { configured: true, last4: '5678' },
    google: { configured: false, last4: '' },
    xai: { configured: false, last4: '' },
  });

  isLocked = true;
  expect((await api.get('/settings')).body.apiKeys.openai).toBe('••••••••');
  expect((await api.get('/settings/keys')).body.keys.openai).toEqual({ configured: true, last4: '' });
  expect(await api.post('/settings', { apiKeys: { xai: 'sk-third' } })).toEqual({
    status: 500,
    body: { error: 'Failed to update settings: no key' },
  });
});

test.each([
  ['/settings', { apiKeys: { openai: { key: 'sk' } }, redactPII: true }],
  ['/settings/keys', { openaiApiKey: 12345 }],
])('%s refuses a key that is no text', async (path, body) => {
  expect(await api.post(path, body)).toMatchObject({ status: 400 });
  expect(existsSync(settings.getSettingsPath())).toBe(false);
});

test('the screens change what they show, and nothing else', async () => {
  const { body } = await api.post('/settings', {
    selectedModel: 'gpt-5.4',
    paths: { projects: join(root, 'elsewhere'), memory: 5, codebase: 'relative' },
    privacy: { redactPII: true },
    lumora: { localBaseModel: '' },
    userDateOfBirth: '1899-12-31',
    setupCompleted: true,
    activeProfileId: 'eve',
  });
  expect(body).toMatchObject({ success: true, requiresRestart: false });
  expect((await api.get('/settings')).body).toMatchObject({
    selectedModel: 'gpt-5.4',
    paths: { projects: join(root, 'elsewhere'), codebase: join(root, 'data', 'codebase') },
    privacy: { redactPII: true },
    userDateOfBirth: null,
    configurationComplete: true,
    serverPort: 8765,
  });
  expect(settings.getSettings()).toMatchObject({ preferredModel: 'gpt-5.4', chatModel: 'gpt-5.4' });
  expect(settings.getSettings().activeProfileId).toBeUndefined();
});

test('only a change of the network switch asks for a restart', async () => {
  const switchOn = () => api.post('/settings', { lanBindEnabled: true });
  expect((await switchOn()).body.requiresRestart).toBe(true);
  expect((await switchOn()).body.requiresRestart).toBe(false);
});

test('a consent to diagnostics ends by itself and takes its summary along', async () => {
  const give = (hours: number) =>
    api.post('/settings', { diagnosticsConsent: { enabled: true, expiresAt: inHours(hours) } });
  expect(await give(25)).toEqual({
    status: 400,
    body: { error: 'Diagnostics consent cannot exceed 24 hours' },
  });
  await give(1);
  await give(2);
  expect((await api.get('/settings')).body.diagnosticsConsent).toMatchObject({
    enabled: true,
    profileId: 'ada',
  });

  await clock.advance(1.5 * HOUR_MS);
  expect(settings.getSettings().diagnosticsConsent.enabled).toBe(true);
  expect(existsSync(summary)).toBe(true);

  await clock.advance(HOUR_MS);
  await expect.poll(() => existsSync(summary)).toBe(false);
  expect(settings.getSettings().diagnosticsConsent).toEqual({ enabled: false, expiresAt: null });
});

test('a consent that ran out while the application was closed leaves nothing behind', async () => {
  await settings.saveSettings({
    diagnosticsConsent: { enabled: true, expiresAt: inHours(-1), profileId: 'ada' },
  });
  createRoutes();
  await expect.poll(() => existsSync(summary)).toBe(false);
});

test('a settings file without a usable consent still shows its settings', async () => {
  await settings.saveSettings({ diagnosticsConsent: null as never });
  expect(await api.get('/settings')).toMatchObject({
    status: 200,
    body: { diagnosticsConsent: { enabled: false, expiresAt: null } },
  });
});

test('a summary that cannot be erased is reported, and the consent is off all the same', async () => {
  rmSync(summary);
  mkdirSync(join(summary, 'in the way'), { recursive: true });
  await settings.saveSettings({
    diagnosticsConsent: { enabled: true, expiresAt: inHours(1), profileId: 'ada' },
  });
  expect(await api.post('/settings', { diagnosticsConsent: { enabled: false } })).toMatchObject({
    status: 500,
    body: {
      diagnosticsConsent: { enabled: false },
      cleanupErrors: [{ basename: 'conversation-diagnostic-summary.json' }],
    },
  });
  expect(settings.getSettings().diagnosticsConsent.enabled).toBe(false);
});

test('the program that converts notebooks can be chosen, and only one that is there', async () => {
  const chosen = { onenoteAutoConvert: true, onenoteMdExporterPath: process.execPath };
  expect(await api.post('/settings', { ...chosen, onenoteMdExporterPath: join(root, 'gone') })).toMatchObject(
    {
      status: 400,
    },
  );
  await api.post('/settings', chosen);
  expect((await api.get('/settings')).body).toMatchObject(chosen);
});
