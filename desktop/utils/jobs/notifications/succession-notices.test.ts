/*
 * Runs the succession lookup together with real settings and a notice list, to check that an ended
 * model is announced once. What was told is kept in settings in a temporary folder, which both
 * starts share, while each start has its own notice list.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { Settings } from '../../../settings/settings.js';
import { createSuccession } from '../../models/providers/succession.js';
import { createNotificationStore } from './notification-store.js';
import { createSuccessionNotices } from './succession-notices.js';

const folder = await mkdtemp(join(tmpdir(), 'succession-'));
afterAll(() => rm(folder, { recursive: true }));
const encryption = {
  unlockLocalKey: async () => {},
  encryptLocal: (value: string) => value,
  decryptLocal: (value: string) => value,
};

function start() {
  const settingsManager = new Settings({ userDataDir: folder, dataRoot: folder, encryption });
  const notificationStore = createNotificationStore();
  const tell = createSuccessionNotices({ settingsManager, notificationStore });
  // The fixed date decides which models count as ended, so the outcome does not depend on the day
  // of the run.
  const { findServing } = createSuccession(() => Date.parse('2027-01-14'), tell);
  const listTold = () => notificationStore.getNotifications().map(({ message }) => message);
  return { findServing, listTold, settingsManager };
}

test('the user is told once of each model that has ended, also after a restart', async () => {
  const { findServing, listTold, settingsManager } = start();
  // The repeated gpt-4o is told once, and gpt-5.4 brings no notice.
  for (const model of ['gpt-4o', 'gpt-4o', 'gpt-5.4', 'grok-3']) findServing(model);
  expect(listTold()).toEqual([
    'grok-3 is no longer offered. grok-4.3 answers in its place.',
    'gpt-4o is no longer offered. gpt-5.6-luna answers in its place.',
  ]);
  const countKept = () => settingsManager.getSettings().toldModelEnds?.length;
  // The notice does not wait for the settings to be written. Without this pause the next start
  // could miss a model and tell of it again.
  await vi.waitUntil(() => countKept() === 2);

  const next = start();
  for (const model of ['gpt-4o', 'gpt-5', 'grok-3']) next.findServing(model);
  expect(next.listTold()).toEqual(['gpt-5 is no longer offered. gpt-5.6-terra answers in its place.']);
  // Asks the settings of the first start, which must come to show what the second one added.
  await vi.waitUntil(() => countKept() === 3);
});
