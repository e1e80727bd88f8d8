/*
 * Tries the import screen in a real browser against a test server, and at the end the recognition
 * of a service from its archive, which needs no page. One server and one page serve all tests, so
 * they depend on their order: some go on from the screen on which the test before has left the
 * page. Where an answer must be held back or made up, the request is caught in the browser.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { packZip, type TestFiles } from '#desktop/routes/import-ingestion/test-import-profile.js';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { findExportOwner } from './whose-export.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const openScreen = async () => {
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Importers' }).click();
};
/**
 * Sets the files on the input directly, without a dialog. Playwright refuses a locator that
 * matches several inputs, hence the first one of the open tab.
 */
const chooseAll = (names: string[], content = 'x') =>
  page
    .getByRole('tabpanel')
    .locator('input[type=file]')
    .first()
    .setInputFiles(names.map((name) => ({ name, mimeType: '', buffer: Buffer.from(content) })));
const choose = (name: string, content: string) => chooseAll([name], content);

const message = (role: string, text: string, parent: string | null) => ({
  parent,
  message: { author: { role }, create_time: 1_790_000_000, content: { content_type: 'text', parts: [text] } },
});
/**
 * Two messages, the answer hanging on the question through its parent. The counts expected below
 * follow from this: 1 conversation and 2 messages.
 */
const CHAT = {
  id: 'c1',
  title: 'Boat knot',
  mapping: { q: message('user', 'Which knot holds?', null), a: message('assistant', 'A bowline.', 'q') },
};

test('an import goes on while the user is elsewhere, and ends in conversations to open', async () => {
  let release = () => {};
  // The function given to a promise runs at once, so release is already the real one when the
  // route is first asked for.
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Holding the request back keeps the import running for as long as the test needs. Otherwise it
  // could end before its progress is looked for a second time.
  await page.route('**/api/import-chatgpt-file', async (route) => {
    await held;
    await route.continue();
  });
  await openScreen();
  // Chosen where it does not belong.
  await page.getByRole('tab', { name: 'Claude', exact: true }).click();
  await choose('conversations.json', JSON.stringify([CHAT]));
  await page.getByText('This export comes from ChatGPT, not from Claude.').waitFor();
  await page.getByRole('button', { name: 'Import it as ChatGPT’s' }).click();
  const progress = page.getByRole('progressbar', { name: 'Import from ChatGPT' });
  await progress.waitFor();
  // Leaving the screen and coming back shows that the import does not depend on the screen being
  // open. Only then is the request let go.
  await page.getByRole('button', { name: 'Home' }).click();
  await openScreen();
  await progress.waitFor();
  release();
  const outcome = page.getByRole('status').filter({ hasText: '2 new messages from 1 conversation' });
  await outcome.getByRole('button', { name: 'Read them' }).click();
  await page.getByRole('row', { name: 'boat knot' }).click();
  await page.getByRole('button', { name: 'Continue here' }).click();
  await page.getByRole('region', { name: 'Conversation' }).getByText('A bowline.').waitFor();
});

test('an unpacked export tells what is in it before anything is taken', async () => {
  const folder = join(server.profileDir, 'export');
  await mkdir(folder);
  await writeFile(
    join(folder, 'conversations.json'),
    JSON.stringify([{ ...CHAT, create_time: 1_790_000_000 }]),
  );
  await openScreen();
  await page.getByRole('tab', { name: 'ChatGPT', exact: true }).click();
  await page.getByRole('button', { name: 'Unpacked it already?' }).click();
  await page.getByRole('textbox', { name: 'Folder of the ChatGPT export' }).fill(folder);
  await page.getByRole('button', { name: 'Look inside' }).click();
  // The day follows from create_time: 1,790,000,000 seconds after the start of 1970 fall on Sep
  // 21, 2026. With a single conversation the first and last day are the same, so one day is named
  // and no span.
  await page.getByText('1 conversation with 2 messages, begun on Sep 21, 2026.').waitFor();
});

test('files that cannot be taken are named with the reason', async () => {
  await openScreen();
  await page.getByRole('tab', { name: 'Claude', exact: true }).click();
  // The content is no archive at all, so the advice can only rest on the name of the file.
  await choose('projects-000.zip', 'x');
  await page.getByText('Choose conversations-000.zip as well').waitFor();
  await choose('conversations.json', '[]');
  await page.getByText('No conversations were found').waitFor();
  // Text that breaks off in the middle cannot be parsed. The pattern below asks for at least one
  // character after the colon: there must be a reason, but its wording is left open.
  await choose('conversations.json', '[{"uuid": "cut sh');
  await page
    .getByRole('alert')
    .filter({ hasText: 'Nothing was imported' })
    .getByText(/conversations\.json: ./)
    .waitFor();
  await choose('photo.jpg', 'x');
  await page.getByText('“photo.jpg” cannot be read as an export from Claude.').waitFor();
  // What came of the last import would seem to be said of this file.
  await expect.poll(() => page.getByText('Nothing was imported').count()).toBe(0);
  const documents = ['photo.png', 'letter.odt', 'article.html', 'notes.pages'];
  await chooseAll(documents);
  await page.getByRole('button', { name: 'Add them under Documents' }).click();
  // Finding a button for each file proves that all four have moved to the documents. Removing them
  // also matters for the next test: the choice outlives the tab, and its button would otherwise
  // speak of 24 documents instead of 20.
  for (const name of documents) await page.getByRole('button', { name: `Remove ${name}` }).click();
});

test('chosen documents wait for their button, which is in sight below a long list', async () => {
  await openScreen();
  await page.getByRole('tab', { name: 'Documents', exact: true }).click();
  // The waiting begins before the click, or the dialog could open unnoticed.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByText('Drop documents here or click to browse').click(),
  ]);
  const names = Array.from({ length: 20 }, (_, index) => `${index}.txt`);
  // The files have no content, so each is refused in the browser and none reaches the server.
  await chooser.setFiles(names.map((name) => ({ name, mimeType: 'text/plain', buffer: Buffer.alloc(0) })));
  // Going to another tab and back shows that the choice is kept.
  await page.getByRole('tab', { name: 'X', exact: true }).click();
  await page.getByRole('tab', { name: 'Documents', exact: true }).click();
  const add = page.getByRole('button', { name: 'Add 20 documents' });
  const { y } = (await add.boundingBox())!;
  // Compares the upper edge of the button with the height of the window: with twenty rows above
  // it, it would lie further down if it did not stay in sight.
  expect(y).toBeLessThan(page.viewportSize()!.height);
  await add.click();
  await page.getByText('0.txt: This file is empty').first().waitFor();
});

test('documents that another window is adding are shown for as long as it does', async () => {
  // A page of the same context shares the browser's storage and channels with the first, as a
  // second window of one user does.
  const other = await page.context().newPage();
  await other.goto(page.url());
  await other.getByRole('button', { name: 'Library', exact: true }).click();
  await other.getByRole('menuitem', { name: 'Importers' }).click();
  await other.getByRole('tab', { name: 'Documents', exact: true }).click();
  await other.getByText('Drop documents here or click to browse').waitFor();
  // The server never answers.
  await other.route('**/api/ingest-document', () => {});
  const buffer = Buffer.from('Where to drop anchor');
  await other
    .getByRole('tabpanel')
    .locator('input[type=file]')
    .setInputFiles({ name: 'harbours.txt', mimeType: 'text/plain', buffer });
  await other.getByRole('button', { name: 'Add document' }).click();

  // The first page has not been opened anew; it still shows the screen from the test before.
  await page.getByText('harbours.txt').waitFor();
  // Pressed here, but the work runs in the other window, which must hear of it and say that it is
  // stopping.
  await page.getByRole('button', { name: /^Stop/ }).click();
  await other.getByText('Stopping…').waitFor();
  // The request there is never answered, so closing the window is what ends the work. Its entry
  // must then vanish here as well.
  await other.close();
  await page.getByText('harbours.txt').waitFor({ state: 'detached' });
});

test('an import that another window has begun is shown, and can be stopped', async () => {
  const job = { id: 'job_1', type: 'import-grok', status: 'running', progress: 40, createdAt: '' };
  const logs = [{ message: 'Processing conversation 4/10: Lakes' }];
  // The page asks for the jobs every second, so it notices the made-up answers without being
  // loaded again.
  await page.route('**/api/jobs', (route) => route.fulfill({ json: { jobs: [job] } }));
  await page.route('**/api/jobs/job_1', (route) => route.fulfill({ json: { job: { ...job, logs } } }));
  // The total and the title stand only in the line of the log, so the words must have been drawn
  // from there.
  await page.getByText('4 of 10 conversations · Lakes').waitFor();
  // Begun before the click, since the request could otherwise be over before anyone waits for it.
  const stopped = page.waitForRequest('**/api/jobs/job_1/cancel');
  await page.getByRole('button', { name: 'Stop Import from Grok' }).click();
  expect((await stopped).method()).toBe('POST');

  const ended = { ...job, status: 'completed', logs, result: { imported: 8, cancelled: true } };
  // Playwright tries the route added last first, so these answers take the place of the running
  // job above.
  await page.route('**/api/jobs', (route) => route.fulfill({ json: { jobs: [ended] } }));
  await page.route('**/api/jobs/job_1', (route) => route.fulfill({ json: { job: ended } }));
  await page.getByRole('tab', { name: 'Grok' }).click();
  await page.getByText('Stopped. What was read until then stays').waitFor();
});

// Each row gives the name of an archive, the id of the service expected, and the files packed into
// it. With undefined no service may claim the archive, as for one that holds nothing.
test.each<[string, string | undefined, TestFiles]>([
  ['conversations-000.zip', 'claude', { 'conversations.json': [{ uuid: 'c1', chat_messages: [] }] }],
  ['memories-000.zip', 'claude', { 'memories/0a1b2c3d.json': {} }],
  ['conversations.zip', 'chatgpt', { 'conversations.json': [{ id: 'c1', mapping: {} }] }],
  ['photos.zip', undefined, { 'conversations.txt': 'x' }],
  ['empty.zip', undefined, {}],
])('%s comes from %s', async (name, owner, files) => {
  const archive = new Uint8Array(await packZip(files));
  expect((await findExportOwner(new File([archive], name)))?.id).toBe(owner);
});
