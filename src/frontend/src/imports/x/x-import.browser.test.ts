/*
 * Walks through the X importer in a real browser page against a test server and a fake X. The
 * steps build on each other: the archive import stores tweet 1, the account is then connected, and
 * the sync meets the same tweet again. Server, fake and page are started once at the top, before
 * the test runs.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { writeFiles } from '#desktop/routes/import-ingestion/test-import-profile.js';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeX } from '#desktop/testing/fake-x.js';

const folder = await mkdtemp(join(tmpdir(), 'x-archive-'));
afterAll(() => rm(folder, { recursive: true }));
const x = await startFakeX();
const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('an archive is imported, and the account is connected in the browser of the user', async () => {
  await button('Library').click();
  await page.getByRole('menuitem', { name: 'Importers' }).click();
  await page.getByRole('tab', { name: 'X', exact: true }).click();

  const path = page.getByLabel('Folder of the X archive');
  await path.fill(folder);
  await button('Import folder').click();
  // The folder is still empty, so the first try has to fail and name the file it misses.
  await page.getByRole('alert').getByText('data/tweets.js not found inside').waitFor();
  const tweet = { id_str: '1', full_text: 'Tea & rain', created_at: 'Sat Sep 28 07:15:00 +0000 2024' };
  await writeFiles(folder, { 'data/tweets.js': `window.YTD.tweets.part0 = ${JSON.stringify([{ tweet }])}` });
  await button('Import folder').click();
  await page.getByRole('status').getByText('1 new tweet').waitFor();

  x.set('/2/oauth2/token', { body: { access_token: 'a' } });
  x.set('/2/users/me', { body: { data: { id: '7', username: 'ines' } } });
  await page.getByLabel('Client ID').fill('app');
  // The wait is set up before the click, as a quick answer could otherwise pass unnoticed.
  const started = page.waitForResponse('**/oauth/start');
  await button('Connect').click();
  const { state } = await (await started).json();
  // Plays the user's browser coming back from X. The page takes no part in it and has to find out
  // by its repeated look at the status.
  await fetch(`${server.url}/api/imports/twitter/oauth/callback?code=c&state=${state}`);
  await page.getByRole('heading', { name: 'Connected as @ines' }).waitFor();

  // The 7 in the path is the user ID answered above. Tweet 1 is known from the archive, so only
  // tweet 2 is new.
  x.set('/2/users/7/tweets', { body: { data: [{ id: '1' }, { id: '2', text: 'Sun' }] } });
  await button('Sync now').click();
  await page.getByText('1 tweet is known from an earlier import.').waitFor();
  await page.getByRole('switch', { name: 'Import new tweets at night' }).click();
  // Polled, because the click returns before the setting is saved.
  await expect.poll(() => server.host.settings.getSettings().twitterAutoImportEnabled).toBe(false);
  await button('Disconnect').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click();
  await button('Connect').waitFor();
});
