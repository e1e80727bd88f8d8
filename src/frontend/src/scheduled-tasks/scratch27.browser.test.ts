/*
 * Walks through the media library and the flow templates in a browser and saves a screenshot at
 * each stop. It holds no expectations of its own: it fails when a step throws or an awaited
 * element does not come in time. The pictures and the printed console lines are its result, meant
 * to be looked at.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { saveMedia } from '../../../../desktop/utils/mobile-media-store/mobile-media-store.js';

test('look', async () => {
  const server = await startTestServer();
  // Two pictures are stored by two different ways, one as a plain file in the profile and one
  // through the media store. The wait for "2 images" needs both.
  await mkdir(join(server.profileDir, 'files'), { recursive: true });
  await writeFile(join(server.profileDir, 'files', 'sun.svg'), '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><circle cx="50" cy="50" r="40" fill="gold"/></svg>');
  await saveMedia(server.profileDir, 'm1', 'image/png', 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==');
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  page.setDefaultTimeout(15000);
  page.on('console', (m) => console.log(m.type(), m.text()));
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Media' }).click();
  await page.getByText('2 images').waitFor();
  await page.waitForTimeout(1000);
  await page.screenshot({ path: '/tmp/27-tasks/media.png' });
  await page.getByRole('button', { name: 'Workspace', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await page.getByRole('button', { name: 'Create First Project' }).click();
  await page.waitForTimeout(1500);
  await page.screenshot({ path: '/tmp/27-tasks/p1.png' });
  const field = page.getByRole('dialog').getByRole('textbox').first();
  await field.fill('Games'); await field.press('Enter');
  await page.waitForTimeout(3000);
  await page.screenshot({ path: '/tmp/27-tasks/flows.png' });
  // Prints what each button is called, by its label or else its text, which helps in finding names
  // for the locators.
  const names = await page.getByRole('button').evaluateAll((all) => all.map((b) => b.getAttribute('aria-label') || b.textContent));
  console.log(JSON.stringify(names));
  for (const name of ['Endless Roguelike', 'Manor Mystery', 'Two-Model', 'Code Review', 'Context-Aware']) {
  const open = page.getByRole('button', { name: /Load Template/ });
  // The template button may be tucked away, in which case the first button that looks like it
  // opens more is pressed.
  if (await open.count() === 0) await page.getByRole('button', { name: /Advanced|More|Add/ }).first().click();
  await page.getByText(/Load Template/).first().click();
  // Fits only "Endless Roguelike", so the open template dialog is pictured once.
  if (name.startsWith('E')) { await page.waitForTimeout(800); await page.screenshot({ path: '/tmp/27-tasks/load.png' }); }
  await page.getByRole('dialog').getByText(name).first().click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.waitForTimeout(1000);
  // The first five characters tell the names apart: "Manor Mystery" gives "t-Manor.png".
  await page.screenshot({ path: `/tmp/27-tasks/t-${name.slice(0, 5)}.png` });
  }
});
