/*
 * Drives the real interface in a browser against a test server and saves screenshots of the
 * import, converter and project views. Server and page are started once at module level, and the
 * single test then walks through the views in order, each step building on what the one before has
 * left on the screen. It asserts nothing itself: a step fails when an element or text that it
 * waits for does not appear in time.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

// The folder has to exist already, since chdir throws otherwise. The static imports above have
// been evaluated by then.
process.chdir('/tmp/24-import');
const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const open = async (menu: string, name: string) => {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
};
const shot = async (name: string) => {
  // Each call writes two pictures, such as projects-900.png and projects-1440.png, and leaves the
  // page at the wider size for the next step.
  for (const width of [900, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    await page.waitForTimeout(300);
    await page.screenshot({ path: `/tmp/24-import/${name}-${width}.png` });
  }
};
// Both listeners are attached before the reload in the test, so failed requests and uncaught
// errors of the first load are printed too.
page.on('response', (r) => r.status() >= 400 && console.log(r.status(), r.url()));
page.on('pageerror', (e) => console.log(e.message));
test('look', async () => {
  page.setDefaultTimeout(15000);
  await page.reload();
  await page.waitForTimeout(3000);
  await page.screenshot({ path: '/tmp/24-import/first.png' });
  // Console errors are printed from here on; those of the reload and the three seconds after it
  // are not.
  page.on('console', (m) => m.type() === 'error' && console.log(m.text()));
  await open('Library', 'Importers');
  await page.getByRole('heading', { name: 'Import', exact: true }).waitFor();
  await shot('import-empty');
  const { readFile } = await import('node:fs/promises');
  const base = '/work/shared/exports/chatgpt/now/';
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles([base + 'conversations-000.json', base + 'conversations-001.json', base + 'ads.json']);
  // Either text ends the wait, so the picture is taken whether the files were refused or brought
  // new messages.
  await page
    .getByText(/Nothing was imported|new message/)
    .first()
    .waitFor();
  await shot('import-done');
  for (const tab of ['Claude', 'Gemini', 'Grok', 'Documents', 'OneNote & Markdown', 'Cursor']) {
    await page.getByRole('tab', { name: tab }).click();
    // The first word becomes the file name: "OneNote & Markdown" gives tab-OneNote.
    await shot(`tab-${tab.split(' ')[0]}`);
  }
  await page.getByRole('tab', { name: 'Documents' }).click();
  await page
    .locator('input[type=file]')
    .first()
    .setInputFiles([
      { name: 'Boat.txt', mimeType: 'text/plain', buffer: Buffer.from('Keep the anchor clean.') },
    ]);
  await page.getByRole('button', { name: /Say more/ }).click();
  await shot('documents-form');
  await page.getByRole('button', { name: 'Add document' }).click();
  await page.getByText('1 document added').first().waitFor();
  await shot('documents-done');
  await open('Library', 'Converters');
  await page.getByRole('grid').waitFor();
  await shot('converters');
  await page.getByRole('row').first().click();
  await page.locator('.react-flow').waitFor();
  await shot('converted');
  // Project and category are made through the server before the Projects view is opened below. The
  // ids that link them come from the answer to the category and from the first entry of the
  // project list.
  await server.post('/projects/create', { projectName: 'Alpine trip' });
  const cat = (await server.post('/projects/categories', { name: 'Holidays', color: '#34d399' })).body;
  const {
    body: [p],
  } = await server.get('/projects/list');
  await server.post(`/projects/${p.id}/categories/${cat.id}`);
  await open('Workspace', 'Projects');
  await page.getByRole('grid', { name: 'Projects' }).waitFor();
  await shot('projects');
  await page.getByRole('row', { name: 'Holidays' }).click();
  await page.getByRole('row', { name: 'Holidays' }).hover();
  await page.getByRole('button', { name: 'Edit Holidays' }).click();
  await page.getByRole('button', { name: 'Add note' }).click();
  await shot('category');
}, 120000);
