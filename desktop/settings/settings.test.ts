import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { Settings } from './settings.js';

const root = mkdtempSync(join(tmpdir(), 'settings-'));
afterAll(() => rmSync(root, { recursive: true }));

let settings: Settings;
let isLocked: boolean;
beforeEach(() => {
  const folder = mkdtempSync(join(root, 'case-'));
  isLocked = false;
  settings = new Settings({
    userDataDir: join(folder, 'application'),
    dataRoot: join(folder, 'data'),
    encryption: {
      unlockLocalKey: async () => {},
      encryptLocal: (value) => `v1:${value.toUpperCase()}`,
      decryptLocal: (value) =>
        !value.startsWith('v1:') ? value : isLocked ? '' : value.slice(3).toLowerCase(),
    },
  });
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

function store(content: unknown): void {
  mkdirSync(dirname(settings.getSettingsPath()), { recursive: true });
  const text = typeof content === 'string' ? content : JSON.stringify(content);
  writeFileSync(settings.getSettingsPath(), text);
}

const readStored = () => JSON.parse(readFileSync(settings.getSettingsPath(), 'utf8'));

test('a first start runs on the defaults and writes nothing', () => {
  expect(settings.getSettings()).toMatchObject({ openaiModel: 'gpt-5.4', nightlyScheduleHour: 2 });
  expect(settings.isConfigured()).toBe(false);
  expect(() => statSync(settings.getSettingsPath())).toThrow('ENOENT');
});

test('a save keeps what it does not name, also keys it does not know', async () => {
  store({
    activeProfileId: 'ada',
    somethingNewer: [1],
    diagnosticsConsent: { enabled: true, profileId: 'ada' },
  });
  await settings.saveSettings({ diagnosticsConsent: { enabled: false, expiresAt: null }, redactPII: true });
  expect(readStored()).toMatchObject({ activeProfileId: 'ada', somethingNewer: [1], redactPII: true });
  expect(readStored().diagnosticsConsent).toEqual({ enabled: false, expiresAt: null });
  expect(settings.validatePaths()).toMatchObject({
    projectsPath: { exists: true },
    memoryPath: { exists: true },
  });

  await settings.saveSettings({ activeProfileId: undefined });
  expect(readStored()).not.toHaveProperty('activeProfileId');
});

test('changes that come together are made one after the other', async () => {
  await Promise.all([
    settings.changeSettings(() => ({ lastNightlyFireAt: 'first' })),
    settings.changeSettings((stored) => ({
      lastNightlyFireAt: 'second',
      lastDreamRunAt: stored.lastNightlyFireAt,
    })),
    settings.saveSettings({ redactPII: true }),
  ]);
  expect(readStored()).toMatchObject({
    redactPII: true,
    lastNightlyFireAt: 'second',
    lastDreamRunAt: 'first',
  });
  expect(readdirSync(dirname(settings.getSettingsPath()))).toEqual(['settings.json']);
});

test('set-up is done with both storage folders, and needs no provider key', async () => {
  await settings.saveSettings({ setupCompleted: true });
  expect(settings.isConfigured()).toBe(true);
  await settings.saveSettings({ projectsPath: '' });
  expect(settings.isConfigured()).toBe(false);
});

test('provider keys lie sealed on the disk, also those from before sealing', async () => {
  store({ openaiApiKey: 'sk-old' });
  expect(settings.getSettings().openaiApiKey).toBe('sk-old');
  expect(await settings.saveSettings({ semrushApiKey: 'sem' })).toMatchObject({ openaiApiKey: 'sk-old' });
  expect(readStored()).toMatchObject({ openaiApiKey: 'v1:SK-OLD', semrushApiKey: 'v1:SEM', xaiApiKey: '' });
  expect(statSync(settings.getSettingsPath()).mode & 0o077).toBe(0);
  expect(settings.getSettings()).toMatchObject({ openaiApiKey: 'sk-old', semrushApiKey: 'sem' });
});

test('a key that does not open at the moment survives saves', async () => {
  store({ openaiApiKey: 'v1:SK' });
  isLocked = true;
  expect((await settings.saveSettings({ redactPII: true })).openaiApiKey).toBe('v1:SK');
  isLocked = false;
  expect(settings.getSettings().openaiApiKey).toBe('sk');
});

test('a key that cannot be sealed is never stored', async () => {
  store({ xaiApiKey: 'v1:OLD' });
  const saving = settings.saveSettings({ xaiApiKey: 12345 as unknown as string });
  await expect(saving).rejects.toThrow('xaiApiKey must be text');
  expect(readStored()).toEqual({ xaiApiKey: 'v1:OLD' });
});

test.each([
  ['{"openaiApiKey": "v1:SK", "syncDev', 'sk'],
  ['[]', ''],
  ['', ''],
])(
  'damaged settings %j are set aside at once, and what can be read of them counts',
  async (text, openaiApiKey) => {
    store(text);
    expect(settings.getSettings().openaiApiKey).toBe(openaiApiKey);
    await settings.saveSettings({ redactPII: true });
    expect(readStored().redactPII).toBe(true);
    const folder = dirname(settings.getSettingsPath());
    const kept = readdirSync(folder).filter((name) => name.startsWith('settings.json.damaged-'));
    expect(kept.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([text]);
  },
);

test('settings that cannot be read are not overwritten', async () => {
  const path = settings.getSettingsPath();
  mkdirSync(dirname(path));
  // A link to itself: nobody can read it, and anybody could replace it.
  symlinkSync(path, path);
  expect(settings.getSettings().redactPII).toBe(false);
  await expect(settings.saveSettings({ redactPII: true })).rejects.toThrow('ELOOP');
});

test.each([
  [{ lumoraLocalBaseModel: 'llama:latest' }, { lumoraLocalBaseModel: '' }],
  [{ anthropicModel: 'claude-mythos-preview' }, { anthropicModel: 'claude-fable-5' }],
  [{ localModelTools: ['fs-read', 'Run_Command'] }, { localModelTools: ['fs-read'] }],
  [{ localModelTools: 'fs-read' }, { localModelTools: [] }],
  [
    { preferredModel: 'gemini-2.5-pro' },
    { googleModel: 'gemini-2.5-pro', openaiModel: 'gpt-5.4', anthropicModel: 'claude-sonnet-5' },
  ],
])('older settings %j read as %j', (stored, expected) => {
  store(stored);
  expect(settings.getSettings()).toMatchObject(expected);
});

test('derived models are written once, with the keys still sealed', async () => {
  store({ preferredModel: 'grok-3', openaiModel: '', xaiApiKey: 'v1:KEY', contextPath: '/old' });
  settings.getSettings();
  await expect.poll(readStored).toMatchObject({
    xaiApiKey: 'v1:KEY',
    openaiModel: '',
    googleModel: 'gemini-3.1-pro-preview',
  });
  expect(readStored()).not.toHaveProperty('contextPath');

  const { ino } = statSync(settings.getSettingsPath());
  settings.getSettings();
  // A write would come a moment later.
  await delay(50);
  expect(statSync(settings.getSettingsPath()).ino).toBe(ino);
});

test('what describes a person is that of the open profile, and was in common only once', async () => {
  const open = (name: string, isOnlyPerson: boolean) =>
    settings.openProfile(join(dirname(settings.getSettingsPath()), name), { isOnlyPerson });
  store({ userDateOfBirth: '1980-05-04', codebasePath: '/code', redactPII: true });
  await open('ana', true);
  expect(settings.getSettings()).toMatchObject({ userDateOfBirth: '1980-05-04', redactPII: true });
  expect(readStored()).toEqual({ redactPII: true });
  await open('ben', false);
  expect(settings.getSettings()).toMatchObject({ userDateOfBirth: null, codebasePath: '', redactPII: true });
  await settings.saveSettings({ userDateOfBirth: '2001-01-01', redactPII: false });
  await open('ana', false);
  expect(settings.getSettings()).toMatchObject({ userDateOfBirth: '1980-05-04', redactPII: false });

  // Nobody knows whom it describes, but each had the folder.
  store({ userName: 'Cleo', codebasePath: '/code' });
  for (const name of ['cleo', 'dan']) {
    await open(name, false);
    expect(await settings.saveSettings({ redactPII: true })).toMatchObject({ codebasePath: '/code' });
    expect(settings.getSettings().userName).toBeUndefined();
  }
});
