/*
 * Drives the real interface in a browser against a test server, with a temporary folder as the
 * home folder. The first test writes session files and imports one of them; the second fakes the
 * list of Cursor workspaces but lets the choice be saved for real. Both share one page and one
 * server, and the second starts from the Importers screen that the first has opened, so their
 * order matters.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const home = await mkdtemp(join(tmpdir(), 'coding-tools-'));
// Node takes the home folder from HOME, or from USERPROFILE on Windows. Both are set before the
// server starts, so that it looks into the temporary folder and not at the sessions of whoever
// runs the tests.
vi.stubEnv('HOME', home);
vi.stubEnv('USERPROFILE', home);
afterAll(() => rm(home, { recursive: true }));

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });

test('what is new of Claude Code is ticked, and known once it is imported', async () => {
  // The folder is named as Claude Code names a project; the interface shortens it to “boat-log”,
  // the name of the checkbox further down.
  const project = join(home, '.claude', 'projects', '-home-rosa-boat-log');
  await mkdir(project, { recursive: true });
  const line = { type: 'user', message: { content: 'Show the distance in nautical miles.' } };
  // Two files with the same message give two rows of the same name, which is why the click below
  // takes the first.
  for (const name of ['one', 'two']) await writeFile(join(project, `${name}.jsonl`), JSON.stringify(line));

  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Importers' }).click();
  await page.getByRole('tab', { name: 'Claude Code' }).click();
  // Both sessions are ticked at the start, so this click takes one away and the button offers the
  // 1 that is left.
  await page.getByRole('row', { name: 'Show the distance in nautical miles.' }).first().click();
  await page.getByRole('button', { name: 'Import 1 session', exact: true }).click();
  await page.getByText('1 session imported').waitFor();
  await page.getByText('1 session not imported yet.').waitFor();

  await page.getByRole('switch', { name: 'Import new sessions at night' }).click();
  await page.getByRole('checkbox', { name: 'boat-log', exact: true }).click();
  // One session is still not imported, but it holds a single message, and only longer ones are
  // taken at night. So the sync has to explain why it did nothing.
  await page.getByRole('button', { name: 'Sync now' }).click();
  await page.getByText('longer sessions of these projects are all here').waitFor();
});

test('chats of Cursor are imported from the workspaces that were chosen', async () => {
  const facts = { folderPath: null, messageCount: 0, composerCount: 2, lastActivity: null };
  const workspaces = ['Boat log', 'Tide table', 'Old'].map((name) => ({ id: name, name, ...facts }));
  const inventory = { ok: true, root: '/', workspaces, allowed: [] };
  await page.route('**/api/cursor/workspaces', (route) => route.fulfill({ json: inventory }));
  await page.getByRole('tab', { name: 'Cursor' }).click();
  // Holds back each save until both boxes have been clicked. This shows that a second choice made
  // while the first is still being saved does not get lost.
  let save = () => {};
  const isChosen = new Promise<void>((resolve) => {
    save = resolve;
  });
  await page.route('**/api/cursor/workspaces/allowlist', async (route) => {
    await isChosen;
    await route.continue();
  });
  for (const name of ['Boat log', 'Tide table']) await page.getByRole('checkbox', { name }).click();
  save();
  await page.getByRole('checkbox', { name: 'Tide table', checked: true }).waitFor();
  // Read from the settings of the server, not from the page, to prove that both choices arrived
  // there.
  expect(server.host.settings.getSettings().cursorImportAllowedWorkspaces).toEqual([
    'Boat log',
    'Tide table',
  ]);
  await page.getByRole('button', { name: 'Import chats' }).click();
  // The list is made up, and the import itself looks at this computer.
  await page.getByText('No Cursor workspace storage detected').waitFor();
});
