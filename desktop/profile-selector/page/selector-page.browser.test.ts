/*
 * Drives the profile selector's page in a real browser and checks what the user sees, what is
 * written to disk and which profile gets loaded. `openSelector` joins the two sides: the page's
 * bridge functions are replaced by ones that pass each request to the selector in this process,
 * through a shell without windows on screen. Tests set up profiles and settings before they open
 * the page, then act through visible labels and wait for texts. All tests share one data folder,
 * which is emptied before each.
 */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { createHeadlessShell } from '../../shell/headless-shell.js';
import { openPage } from '../../testing/browser.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';
import { createTestProfiles } from '../../utils/system/profiles/test-profiles.js';
import { createProfileSelector } from '../profile-selector.js';
import { PROFILES_BRIDGE } from '../profiles-bridge.js';

const FONT = createRequire(import.meta.url).resolve(
  '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2',
);
const PAGE_PATH = join(import.meta.dirname, 'index.html');
const { dataRoot, profilesRoot, settings, reset, remove } = createTestProfiles();
const registry = createProfileRegistry({ profilesRoot });
/**
 * Console messages and uncaught errors of the page. Any entry fails the test that caused it, so
 * even a harmless log line in the page would.
 */
let complaints: string[];

beforeEach(async () => {
  await reset();
  complaints = [];
});
afterEach(() => {
  // The page's strict content policy shows its refusals here.
  expect(complaints).toEqual([]);
});
afterAll(remove);

/** The page in a real browser, over the real main-process side and real files. */
async function openSelector() {
  const shell = createHeadlessShell();
  const selector = createProfileSelector({
    shell,
    settings,
    registry,
    profilesRoot,
    pagePath: PAGE_PATH,
    getMainWindow: () => null,
    maximizeMainWindow: () => {},
    debugLog: () => {},
  });
  selector.registerRequests();
  // Not awaited here: it settles with the identifier once a profile is loaded, which the test has
  // yet to do through the page. It is handed out inside an object, since an async function that
  // returned the promise itself would wait for it.
  const active = selector.ensureActiveProfile();
  const [selectorWindow] = shell.windows();

  const page = await openPage();
  await page.setViewportSize({ width: 540, height: 660 });
  page.on('console', (message) => complaints.push(message.text()));
  page.on('pageerror', (error) => complaints.push(error.message));
  await page.exposeFunction('callMain', (channel: string, argument: unknown) =>
    shell.user.call(selectorWindow!, channel, argument),
  );
  // Writes the source of one function per bridge member, which forwards its single argument to the
  // channel of that member's request.
  const members = Object.entries(PROFILES_BRIDGE.members).map(
    ([name, member]) =>
      `${name}: (argument) => callMain(${JSON.stringify('request' in member && member.request)}, argument)`,
  );
  // No server answers at this host. The font comes from its package, the bridge script is written
  // here, and any other path is a file beside this test.
  await page.route('http://selector.test/**', (route) => {
    const name = new URL(route.request().url()).pathname.slice(1);
    if (name === 'fonts/inter.woff2') return route.fulfill({ path: FONT });
    if (name !== 'shell/bridge.js') return route.fulfill({ path: join(import.meta.dirname, name) });
    const body = `window.${PROFILES_BRIDGE.name} = { ${members.join(', ')} };`;
    return route.fulfill({ contentType: 'text/javascript', body });
  });
  // Comes last, because the listeners, `callMain` and the route must be in place before the page's
  // first script runs.
  await page.goto('http://selector.test/index.html');
  return { page, shell, active };
}

/**
 * Exact, since "Link" would otherwise match "Unlink" too, and "Import" also "Import from backup…".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Not exact: the name of a radio button is the text of its whole card, with identifier, keystones
 * and age.
 */
const card = (page: Page, name: string) => page.getByRole('radio', { name });

test('a new user creates a profile and loads it by keyboard alone', async () => {
  const { page, active } = await openSelector();
  await page.getByText('No profiles yet. Create one to get started.').waitFor();
  await expect.poll(() => button(page, 'Load').isDisabled()).toBe(true);

  await page.getByPlaceholder('New profile name').focus();
  // Markup in a name has to appear as plain text. Its letters alone make the identifier
  // `b-alice-b` expected below.
  await page.keyboard.type('<b>Alice</b>');
  await page.keyboard.press('Enter');
  await card(page, '<b>Alice</b>').waitFor();
  await expect.poll(() => page.getByPlaceholder('New profile name').inputValue()).toBe('');

  // It is chosen already, and the next key loads it.
  await page.locator('.load:focus').waitFor();
  await page.keyboard.press('Enter');
  expect(await active).toBe('b-alice-b');
});

test('among many profiles, the one that was created last is in sight', async () => {
  // Fifteen profiles, one per letter, so that the list is longer than its area and has to scroll.
  for (const id of 'abcdefghijklmno') await registry.create({ id, name: `Reader ${id}` });
  const { page } = await openSelector();
  await page.getByPlaceholder('New profile name').fill('Zoe');
  await button(page, 'Create').click();
  await card(page, 'Zoe').waitFor();
  const bottomOf = async (selector: string) => {
    const { y, height } = (await page.locator(selector).boundingBox())!;
    return y + height;
  };
  // The lower edge of the checked card must not lie below that of the list, where it would be cut
  // off.
  expect(await bottomOf('.card:has(:checked)')).toBeLessThanOrEqual(await bottomOf('#human-cards'));
});

test.each([
  ['a double click', (page: Page) => card(page, 'Bob').dblclick()],
  ['the Enter key', (page: Page) => card(page, 'Bob').press('Enter')],
])('%s on a card loads it', async (_way, choose) => {
  await registry.create({ id: 'alice', name: 'Alice' });
  await registry.create({ id: 'bob', name: 'Bob' });
  const { page, active } = await openSelector();
  await choose(page);
  expect(await active).toBe('bob');
});

test('cards tell the age and the keystones of a profile', async () => {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
  const tenDaysAgo = minutesAgo(14_400);
  // Each row has an identifier, the time of last opening, the number of keystones and the two
  // texts expected. A time five minutes ahead counts as "just now", 150 minutes are cut down to 2
  // hours, and 8,645 minutes to 6 days. From a week on the date is shown.
  const cases = [
    ['later', minutesAgo(-5), 0, 'No keystones yet', 'just now'],
    ['recent', minutesAgo(1.5), 1, '◆ 1 keystone', '1m ago'],
    ['today', minutesAgo(150), 2, '◆ 2 keystones', '2h ago'],
    ['week', minutesAgo(6 * 1440 + 5), 0, 'No keystones yet', '6d ago'],
    ['old', tenDaysAgo, 0, 'No keystones yet', tenDaysAgo.split('T')[0]],
  ] as const;
  for (const [id, lastOpened, keystones] of cases) {
    mkdirSync(join(profilesRoot, id, 'memories', 'Keystone'), { recursive: true });
    writeFileSync(join(profilesRoot, id, 'profile.json'), JSON.stringify({ lastOpened }));
    // Keystones are counted by the entries of `approved`, so empty objects will do.
    const index = JSON.stringify({ approved: Array(keystones).fill({}) });
    writeFileSync(join(profilesRoot, id, 'memories', 'Keystone', 'keystone_index.json'), index);
  }
  const { page } = await openSelector();
  for (const [id, , , keystones, age] of cases) {
    // The identifier stands here twice: these profiles have no name, so it serves as the title and
    // follows again on its own line.
    await card(page, `${id} ${id} ${keystones} ${age}`).waitFor();
  }
});

test('a profile that cannot be loaded leaves the page usable', async () => {
  await registry.create({ id: 'alice', name: 'Alice' });
  const { page } = await openSelector();
  await card(page, 'Alice').check();
  // Removed only after the page has drawn the card, so that it still offers a profile that is
  // gone.
  rmSync(join(profilesRoot, 'alice'), { recursive: true });
  await button(page, 'Load').click();
  await button(page, '✗ Failed').waitFor();
  await page.getByText('The profile could not be loaded: Profile directory does not exist').waitFor();
  // This click waits until the button is called "Load" again and is enabled, which proves that it
  // recovered from the failure.
  await button(page, 'Load').click();
});

test('a backup is shown, named and imported; a refused one replaces it', async () => {
  const own = join(dataRoot, 'kestrelbay-backup-2026-01-31_030000-042.zip');
  const unnamed = join(dataRoot, 'kestrelbay-backup-2026-01-31.zip');
  const good = join(dataRoot, 'Old diary.ZIP');
  const bad = join(dataRoot, 'holiday.zip');
  const manifest = {
    date: 'unknown',
    appVersion: '1.2',
    categories: { memories: { label: 'Memories', fileCount: 1 } },
  };
  const parts = [
    { name: 'memories/a.jsonl', content: 'a' },
    { name: 'settings/settings.json', content: '{}' },
    { name: 'manifest.json', content: JSON.stringify(manifest) },
  ];
  // Blanks in the archive's comment pad the file to exactly 1,536 bytes, which the page must show
  // as 1.5 KB.
  writeFileSync(good, buildZip(parts, { comment: ' '.repeat(1536 - buildZip(parts).length) }));
  writeFileSync(bad, buildZip([{ name: 'beach.jpg' }]));
  const day = { ...manifest, date: '2026-01-31T12:00:00.000Z' };
  const identity = { name: 'profile/identity.json', content: '{"name": "Nora"}' };
  // It was itself made of a backup.
  const profile = { name: 'other/profile.json', content: '{"name": "Work, Jan 2, 2026"}' };
  const last = { name: 'manifest.json', content: JSON.stringify(day) };
  writeFileSync(own, buildZip([identity, profile, last]));
  writeFileSync(unnamed, buildZip([identity, last]));
  // Stands for a backup chosen before the selector opened. The page shows it without a pick, and
  // the setting must be gone afterwards, or it would come up again next time.
  await settings.saveSettings({ backupToRestore: own });

  const { page, shell } = await openSelector();
  // Answers are used up in this order, one for each click on the pick button below.
  shell.user.answerDialogs(good, bad, unnamed, good);
  const pick = button(page, 'Import from backup…');
  // The program's own files are called after the profile or at least its owner, all others as the user has called them.
  const name = () => page.getByPlaceholder('Name for the imported profile').inputValue();
  // The hour depends on the time zone of the machine, so just its form is checked.
  await page
    .getByText(/^Backup from Jan 31, 2026, \d\d:\d\d [AP]M · v1\.2 · profile “Work, Jan 2, 2026”$/)
    .waitFor();
  await expect.poll(name).toBe('Work, Jan 31, 2026');
  expect(settings.getSettings().backupToRestore).toBeUndefined();
  await pick.click();
  await page.getByText('Old diary.ZIP · 1.5 KB').waitFor();
  await page.getByText(/^Takes \d+ B on your disk$/).waitFor();
  await page.getByText('Backup from unknown date · v1.2').waitFor();
  await page.getByText('Contains: Memories (1)').waitFor();

  await pick.click();
  await page.getByText('Not a Kestrelbay backup: manifest.json is missing').waitFor();
  // The refused file must also take away the backup shown before it, or that one could be imported
  // by mistake.
  await expect.poll(() => button(page, 'Import').isVisible()).toBe(false);

  await pick.click();
  // This archive holds no profile name, so the owner's name from the identity file takes its
  // place.
  await expect.poll(name).toBe('Nora, Jan 31, 2026');
  await pick.click();
  await expect.poll(name).toBe('Old diary');
  await button(page, 'Import').click();
  await page
    .getByText(
      'Imported 1 file as "Old diary" (1 skipped — settings are not imported). Select it above and press Load.',
    )
    .waitFor();
  await card(page, 'Old diary').waitFor();
  await button(page, 'Close').click();
  // One folder in all: looking into the other backups has written nothing.
  expect(readdirSync(profilesRoot)).toEqual(['old-diary']);
  await expect.poll(() => pick.isEnabled()).toBe(true);
});

test('an agent is created, linked with a person and unlinked', async () => {
  await registry.create({ id: 'alice', name: 'Alice' });
  const { page } = await openSelector();
  await button(page, 'Advanced').click();
  await page.getByText('No AI agent profiles.').waitFor();
  // The section stays hidden as long as there is no agent to link with.
  await expect.poll(() => page.getByRole('heading', { name: 'Partnerships' }).isVisible()).toBe(false);

  await page.getByPlaceholder('AI profile name').fill('Helper');
  await button(page, 'Create AI Profile').click();
  await page.getByText('No partnerships configured').waitFor();
  // It is for the agent: the person who made it does not load it by mistake.
  await expect.poll(() => card(page, 'Helper').isChecked()).toBe(false);
  await card(page, 'Alice').check();
  await page.getByText('✓ Ready to load Alice').first().waitFor();
  // Nobody is chosen in either list yet, so this click must link nothing. The one after both
  // choices makes the link.
  await button(page, 'Link').click();
  await page.getByLabel('Human').selectOption('Alice');
  await page.getByLabel('Agent', { exact: true }).selectOption('Helper');
  await button(page, 'Link').click();
  // The link has no name of its own, so the button is found by the two identifiers.
  await button(page, 'Unlink alice + helper').click();
  await page.getByText('No partnerships configured').waitFor();
  expect(settings.getSettings().partnerships).toEqual([]);
});
