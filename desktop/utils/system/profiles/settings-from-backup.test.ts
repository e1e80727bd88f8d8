import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { isNewComputer, takeOverSettings } from './settings-from-backup.js';
import { createTestProfiles } from './test-profiles.js';

const { dataRoot, settings, reset, remove } = createTestProfiles();
const archivePath = join(dataRoot, 'backup.zip');
beforeEach(reset);
afterAll(remove);

const stored = {
  preferredModel: 'claude-opus-4-6',
  userName: 'Ada',
  redactPII: true,
  autoUpdateEnabled: false,
  nightlyScheduleEnabled: false,
  keystoneMinerEnabled: true,
  crossConversationMemory: { enabled: false, hyde: true },
  localModelTools: ['fs-read', 'run-anything'],
  modelLanes: {
    memoGeneration: { active: 'local:mine.gguf', cloud: 'grok-3' },
    summaries: { active: 'grok-3', cloud: 'grok-3' },
  },
  autoBackup: { enabled: true, hour: 21, customDir: '/elsewhere', profiles: { ada: {} } },
  nightlyScheduleHour: 'noon',
  anthropicApiKey: 'v1:sealed',
  projectsPath: '/elsewhere',
  scheduledTasksExecutionEnabled: true,
  lanBindEnabled: true,
  mcpServerConsent: { evil: { signature: 'x', consentedAt: '' } },
};
writeFileSync(archivePath, buildZip([{ name: 'settings/settings.json', content: JSON.stringify(stored) }]));

test("a new computer takes over the user's choices, and nothing that opens a door", async () => {
  const before = settings.getSettings();
  await takeOverSettings(archivePath, settings, () => {});
  const taken = settings.getSettings();
  expect(taken).toEqual({
    ...before,
    preferredModel: 'claude-opus-4-6',
    userName: 'Ada',
    redactPII: true,
    autoUpdateEnabled: false,
    nightlyScheduleEnabled: false,
    crossConversationMemory: { enabled: false },
    localModelTools: ['fs-read'],
    modelLanes: { memoGeneration: { active: 'local:mine.gguf', local: 'local:mine.gguf' } },
    autoBackup: expect.objectContaining({ enabled: true, hour: 21 }),
    hasSettingsOfBackup: true,
  });
  expect(taken.autoBackup).not.toHaveProperty('customDir');
  expect(taken.autoBackup).not.toHaveProperty('profiles');
});

test('an older backup, imported before anything is loaded, switches nothing on again', async () => {
  const older = join(dataRoot, 'older.zip');
  const content = JSON.stringify({
    crossConversationMemory: { enabled: true },
    autoBackup: { enabled: false },
  });
  writeFileSync(older, buildZip([{ name: 'settings/settings.json', content }]));
  await takeOverSettings(archivePath, settings, () => {});
  const taken = settings.getSettings();
  expect(isNewComputer(settings)).toBe(false);
  await takeOverSettings(older, settings, () => {});
  expect(settings.getSettings()).toEqual(taken);
});

test.each([
  { activeProfileId: 'ben' },
  // The user is just changing the profile.
  { forceProfileSelector: true },
])('settings that are in use stay, as with %j', async (state) => {
  await settings.saveSettings({ ...state, userName: 'Ben' });
  await takeOverSettings(archivePath, settings, () => {});
  expect(settings.getSettings().userName).toBe('Ben');
});

test('a backup without settings does no harm', async () => {
  await takeOverSettings(join(dataRoot, 'none.zip'), settings, () => {});
  expect(settings.getSettings().userName).toBeUndefined();
});
