/*
 * Drives the data management screen in a browser against a test server with a profile on disk. The
 * calls of the page to the API are caught and passed on to that server, and the functions of the
 * desktop window are replaced by ones that note the paths they get. The single test is one long
 * walk in which each part builds on the state left before it: an export, a schedule, a backup, and
 * its way to the profile screen.
 */
import { mkdir, mkdtemp, realpath, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { openZip } from '#base/archives/zip-reader.js';
import { startTestServer } from '#desktop/server/test-server.js';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';

/**
 * The temporary folder can lie behind a symbolic link, as it does on macOS. With the link
 * resolved, the path can be compared as text with the one on the screen.
 */
const folder = await realpath(await mkdtemp(join(tmpdir(), 'data-')));
afterAll(() => rm(folder, { recursive: true }));
const address = await servePage('src/frontend/src/app/testing/view-page.tsx');
const server = await startTestServer();
await mkdir(join(server.profileDir, 'memories'), { recursive: true });
// These 1536 bytes are 1.5 KB. The small upgrades file may add enough to be shown as 1.6, so the
// patterns below accept both.
await writeFile(join(server.profileDir, 'memories', 'note.txt'), 'x'.repeat(1536));

test('the user exports a part, sets up backups in a folder of their choice and makes one', async () => {
  const page = await openPage();
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const shown: string[] = [];
  await page.exposeFunction('reveal', (path: string) => shown.push(path));
  const opened: string[] = [];
  await page.exposeFunction('restore', (path: string) => opened.push(path));
  // Runs before the scripts of the page, so the bridge is there when the screen first asks for it.
  await page.addInitScript(
    (chosen) => {
      const bridge = {
        selectDirectory: async () => chosen,
        revealPath: Reflect.get(window, 'reveal'),
        openProfiles: Reflect.get(window, 'restore'),
      };
      Object.assign(window, { kestrelbay: bridge });
    },
    join(folder, 'chosen'),
  );
  // While this is unset, waiting for it takes no time. Once it holds a promise, every POST hangs
  // until that is resolved.
  let slowDisk: Promise<void> | undefined;
  await page.route('**/api/**', async (route) => {
    const request = route.request();
    if (request.method() === 'POST') await slowDisk;
    const answer = await server.request(new URL(request.url()).pathname, {
      method: request.method(),
      headers: { 'content-type': 'application/json' },
      body: request.postData(),
    });
    await route.fulfill({
      status: answer.status,
      headers: Object.fromEntries(answer.headers),
      body: Buffer.from(await answer.arrayBuffer()),
    });
  });
  await page.goto(`${address}?view=dataManagement`);

  const category = (name: RegExp) => page.getByRole('checkbox', { name });
  // The store notes its upgrades in a small file soon after the start.
  await category(/^Memories .* 1\.[56] KB$/).waitFor();
  await button('Deselect All').click();
  // An empty selection is as little restorable as the settings alone, so both keep the button off.
  await expect.poll(() => button('Export Selected').isDisabled()).toBe(true);
  await category(/^Settings /).click();
  await page.getByText('Settings alone cannot be brought back in.').waitFor();
  await expect.poll(() => button('Export Selected').isDisabled()).toBe(true);
  await category(/^Settings /).click();
  await category(/^Memories /).click();
  // Memories bring the project index along as a companion, which makes two files, or three once
  // the upgrades file is written.
  await page.getByText(/^[23] files, 1\.[56] KB$/).waitFor();
  const download = page.waitForEvent('download');
  await button('Export Selected').click();
  const saved = await download;
  expect(saved.suggestedFilename()).toMatch(/^kestrelbay-backup-\d{4}-\d\d-\d\d\.zip$/);
  const savedPath = join(folder, 'saved.zip');
  await saved.saveAs(savedPath);
  const archive = await openZip(savedPath);
  const names = archive.entries.map(({ name }) => name);
  expect(names.filter((name) => name !== 'memories/upgrades.json')).toEqual([
    'memories/note.txt',
    'projects/projects_index.json',
    'manifest.json',
  ]);
  await archive.close();
  await button('Downloaded!').waitFor();
  await page.getByText(`It is among your downloads: ${saved.suggestedFilename()}`).waitFor();

  await page.getByRole('switch', { name: /Automatic Backups/ }).click();
  await page.getByText('Last backup: never').waitFor();
  // There is no last one to wait for.
  await page.getByText(/^Next: [^,]+, [^,]+, \d\d:\d\d [AP]M$/).waitFor();
  // More than the field allows. It is cut to 365, which the text about the next backup and the
  // stored schedule confirm.
  await page.getByLabel('Back up every').fill('400');
  // The keys fill the parts of the time field one after the other: 09, 05 and PM, stored as hour
  // 21 and minute 5.
  await page.getByLabel('Time of day').pressSequentially('0905PM', { delay: 120 });
  let wakeDisk = () => {};
  slowDisk = new Promise((resolve) => {
    wakeDisk = resolve;
  });
  const included = page.getByRole('group', { name: 'Include in each backup' });
  // The second click comes while the answer to the first is held back. Both must be missing from
  // the stored categories at the end, so the second change has to build on the first.
  for (const name of ['Projects', 'Profile']) await included.getByText(name).click();
  wakeDisk();
  await button('Change…').click();
  await page.getByText(join(folder, 'chosen', 'tester')).waitFor();
  await button('Back up now').click();
  await page.getByText(/^Saved kestrelbay-backup-.*\.zip \(.* KB\)\.$/).waitFor();
  await page.getByText('Last backup: just now').waitFor();
  await page.getByText(/^Next: .*, once the last one is 365 days old$/).waitFor();
  await page
    .getByRole('region', { name: '1 backup in this folder' })
    .getByRole('button', { name: 'Show in folder' })
    .click();
  await expect.poll(() => shown).toEqual([expect.stringContaining(join(folder, 'chosen', 'tester'))]);
  // The profile screen looks into the backup that was chosen here.
  await button('Restore…').click();
  await button('Open profiles').click();
  // Revealing and restoring must both have been given the path of the same backup.
  await expect.poll(() => opened).toEqual(shown);
  const { body } = await server.get('/data/auto-backup');
  expect(body).toMatchObject({ enabled: true, intervalDays: 365, hour: 21, minute: 5 });
  expect(body.categories).toEqual(['memories', 'notebooks', 'settings', 'other']);
});
