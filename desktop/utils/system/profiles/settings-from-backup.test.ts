import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { takeOverSettings } from './settings-from-backup.js';
import { createTestProfiles } from './test-profiles.js';

const { dataRoot, settings, reset, remove } = createTestProfiles();
const archivePath = join(dataRoot, 'backup.zip');
beforeEach(reset);
afterAll(remove);

const stored = {
  preferredModel: 'claude-opus-4-6',
  userName: 'Ada',
  redactPII: true,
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
  const taken = { preferredModel: 'claude-opus-4-6', userName: 'Ada', redactPII: true };
  expect(settings.getSettings()).toEqual({ ...before, ...taken });
});

test('settings that are in use stay, and a backup without any does no harm', async () => {
  await settings.saveSettings({ activeProfileId: 'ben', userName: 'Ben' });
  await takeOverSettings(archivePath, settings, () => {});
  expect(settings.getSettings().userName).toBe('Ben');
  await reset();
  await takeOverSettings(join(dataRoot, 'none.zip'), settings, () => {});
  expect(settings.getSettings().userName).toBeUndefined();
});
