/*
 * Checks the updater from the outside, and the feed reader and version comparison on their own.
 * `start` wires an updater to a headless shell, a clock the test moves, a notification store and a
 * fetch whose answer the test can change. The tests then read what was fetched, sent to the
 * window, noticed or opened, so nothing reaches a network. Only the folder for user data is shared
 * by all tests; the rest is new with each `start`, unless a test passes its settings on.
 */
import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createHeadlessShell } from '../../../shell/headless-shell.js';
import { createNotificationStore } from '../../jobs/notifications/notification-store.js';
import { CHECK_INTERVAL_MS, createAutoUpdater, DOWNLOAD_PAGE_URL, STARTUP_DELAY_MS } from './auto-updater.js';
import { parseMetadata } from './update-feed.js';
import type { UpdateSettings } from './update-notices.js';
import { compareVersions } from './versions.js';

const userDataDir = await mkdtemp(join(tmpdir(), 'updates-'));
afterAll(() => rm(userDataDir, { recursive: true }));

/**
 * 86 characters and two of padding are 88 of base64, which stand for 88 / 4 * 3 - 2 = 64 bytes,
 * the length of a SHA-512 digest.
 */
const DIGEST = `${'A'.repeat(86)}==`;

/**
 * The empty last entry makes the text end with a line break. The case that appends
 * `stagingPercentage` needs it, or its text would run on in the line of the release date.
 */
function feed(version = '1.5.0'): string {
  return [
    `version: ${version}`,
    '# written by the release',
    'files:',
    `  - url: releases/v${version}/Kestrelbay-Setup-${version}.exe`,
    `    sha512: ${DIGEST}`,
    '    size: 81234567',
    `path: releases/v${version}/Kestrelbay-Setup-${version}.exe`,
    `sha512: ${DIGEST}`,
    "releaseDate: '2026-03-01T10:20:30.000Z'",
    '',
  ].join('\r\n');
}

test('reads the feed of a release', () => {
  expect(parseMetadata(Buffer.from(feed()))).toEqual({
    version: '1.5.0',
    releaseDate: '2026-03-01T10:20:30.000Z',
  });
});

// Each change spoils one thing in a feed that is otherwise accepted, so a refusal can be put down
// to that thing. The padding brings the text to 8193 characters, one byte past 8 KiB as all are
// ASCII. `/^sha512: A/m` meets only the digest at the start of a line, since the one under `files`
// is indented.
test.each<[string, (text: string) => string]>([
  ['is empty', () => ''],
  ['is larger than 8 KiB', (text) => text + ' '.repeat(8193 - text.length)],
  ['names a pre-release', () => feed('1.5.0-beta')],
  ['has a line of its own', (text) => `${text}stagingPercentage: 10\r\n`],
  ['repeats a line', (text) => `version: 1.5.0\r\n${text}`],
  ['has a second file', (text) => text.replace('path:', `  - url: other.exe\r\npath:`)],
  ['names another installer', (text) => text.replace('path: releases/v1.5.0', 'path: releases/v1.4.0')],
  ['has two digests that differ', (text) => text.replace(/^sha512: A/m, 'sha512: B')],
  ['names a day that does not exist', (text) => text.replace('03-01', '02-30')],
])('refuses a feed that %s', (_fault, change) => {
  expect(parseMetadata(Buffer.from(change(feed())))).toBeNull();
});

// 1.10.0 against 1.9.9 shows that the parts are compared as numbers: 1 equals 1, then 10 is above
// 9, whereas text would put "1.9" last. What follows a plus sign has no say, and two parts alone
// are no version.
test.each([
  ['1.4.0', '1.4.0-beta.2', 1],
  ['1.10.0', '1.9.9', 1],
  ['1.4.0', '1.4.0+build.7', 0],
  ['1.4.0', '2.0.0', -1],
  ['1.4', '1.4.0', null],
])('compares %s with %s', (left, right, expected) => {
  expect(compareVersions(left, right)).toBe(expected);
});

/**
 * The defaults are made anew at each call, so one test's settings do not leak into the next.
 */
function start({
  isPackaged = true,
  version = '1.4.0',
  settings = {} as ReturnType<UpdateSettings['getSettings']>,
}) {
  const shell = createHeadlessShell({ isPackaged, version, userDataDir });
  const window = shell.createWindow({ title: '', width: 1, height: 1, page: {} });
  const notificationStore = createNotificationStore();
  const clock = createTestClock();
  // Read at each fetch, so a test may change the status or the text between two checks.
  const answer = { statusCode: 200, text: feed() };
  const fetched: string[] = [];
  const updater = createAutoUpdater({
    shell,
    clock,
    notificationStore,
    debugLog: () => {},
    getMainWindow: () => window,
    settingsManager: {
      getSettings: () => settings,
      // Changes the very object that `getSettings` gives, before the call returns. A later `start`
      // with the same object thus finds what an earlier one saved, without waiting.
      saveSettings: async (changes) => Object.assign(settings, changes),
    },
    safeFetch: async (url) => {
      fetched.push(url);
      return { statusCode: answer.statusCode, body: Buffer.from(answer.text) };
    },
  });
  // Empties the record as it reads it: each call gives only the channels used since the one
  // before.
  const events = () => shell.record.sent.splice(0).map(({ channel }) => channel);
  return { shell, updater, notificationStore, clock, answer, fetched, settings, events };
}

test('announces each newer release in one notice', async () => {
  const { updater, notificationStore, answer, events } = start({});
  expect(await updater.checkNow()).toMatchObject({ ok: true, result: { version: '1.5.0' } });
  expect(events()).toEqual(['update:checking', 'update:available']);
  answer.text = feed('1.6.0');
  await updater.checkNow();
  // An array must match in length too, so this also proves that the notice for 1.5.0 is gone and
  // not merely followed by another.
  expect(notificationStore.getNotifications()).toMatchObject([
    { title: 'Update v1.6.0 available', pinned: true, meta: { url: DOWNLOAD_PAGE_URL } },
  ]);
});

test('a failed check says so to the window, and to the settings only when the user asked for it', async () => {
  const { updater, answer, events } = start({});
  // A redirect counts as a failure here, although its body is still a valid feed.
  answer.statusCode = 302;
  expect(await updater.checkNow({ silent: true })).toEqual({ ok: false, error: 'Update check failed' });
  expect(events()).toEqual(['update:checking', 'update:error']);
  expect(updater.getState().error).toBeNull();
  await updater.checkNow();
  expect(updater.getState()).toMatchObject({ checking: false, error: 'Update check failed' });
});

test('checks after the start and then every four hours, while the user allows it', async () => {
  // The settings are empty, so a missing `autoUpdateEnabled` counts as permission.
  const { updater, clock, fetched, settings } = start({});
  updater.init();
  await clock.advance(STARTUP_DELAY_MS);
  expect(fetched).toHaveLength(1);
  // Two intervals add two checks to the one after the start, which makes three.
  await clock.advance(2 * CHECK_INTERVAL_MS);
  expect(fetched).toHaveLength(3);
  settings.autoUpdateEnabled = false;
  await clock.advance(CHECK_INTERVAL_MS);
  expect(fetched).toHaveLength(3);
  // Allowed again before the shutdown, so that only the shutdown can explain why no fourth check
  // comes.
  settings.autoUpdateEnabled = true;
  updater.shutdown();
  await clock.advance(CHECK_INTERVAL_MS);
  expect(fetched).toHaveLength(3);
});

test('an upgrade is announced once, and never at the very first start', async () => {
  await writeFile(join(userDataDir, '.updaterId'), 'old');
  const first = start({ version: '1.0.0' });
  first.updater.init();
  expect(first.notificationStore.getNotifications()).toEqual([]);
  // `init` is not awaited, so the test tries again until the old file is gone.
  await vi.waitFor(() => expect(existsSync(join(userDataDir, '.updaterId'))).toBe(false));

  const upgraded = start({ version: '1.1.0', settings: first.settings });
  upgraded.updater.init();
  expect(upgraded.notificationStore.getNotifications()).toMatchObject([{ title: 'Updated to v1.1.0' }]);
  // Has a new notification store, so its empty list means that the notice was not raised again,
  // not that it was replaced. What it knows of the earlier starts can come only from the settings
  // and the shared folder.
  const again = start({ version: '1.1.0', settings: first.settings });
  again.updater.init();
  expect(again.notificationStore.getNotifications()).toEqual([]);
});

test('development builds check nothing, but open the download page', async () => {
  const { updater, shell, fetched } = start({ isPackaged: false });
  expect(await updater.checkNow()).toEqual({ skipped: 'dev' });
  expect(await updater.quitAndInstall()).toEqual({ ok: true, url: DOWNLOAD_PAGE_URL });
  expect(shell.record.openedUrls).toEqual([DOWNLOAD_PAGE_URL]);
  expect(fetched).toEqual([]);
});

test('a browser that fails late is a failure', async () => {
  const { updater, shell } = start({});
  // Replaced after the updater was made, which works only while the updater looks the method up on
  // the shell at the time of the call. The promise rejects in a later turn and without a reason,
  // so the updater has to await it and cannot count on an error object.
  shell.openExternal = () => new Promise((_resolve, reject) => setImmediate(reject));
  expect(await updater.quitAndInstall()).toEqual({ ok: false, error: 'Could not open download page' });
});
