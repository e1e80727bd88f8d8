/*
 * Walks through the Claude Code and Cursor importers in a browser and saves screenshots before,
 * during and after each import or of its choices. The steps share one page and depend on their
 * order, with awaited texts marking when each state is reached.
 */
import { test, vi } from 'vitest';
// The home folder is set before the dynamic imports below, so that modules which read it while
// loading get this one. Static imports would be evaluated first.
vi.stubEnv('HOME', '/tmp/26/home'); vi.stubEnv('USERPROFILE', '');
const { startTestServer } = await import('../../../../desktop/server/test-server.js');
const { openInterface } = await import('../../../../desktop/testing/browser.js');
const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
test('x', async () => {
  const shot = async (name: string) => {
    for (const width of [900, 1440]) {
      await page.setViewportSize({ width, height: 900 });
      await page.waitForTimeout(300);
      await page.screenshot({ path: `/tmp/26/${name}-${width}.png` });
    }
  };
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Importers' }).click();
  await page.getByRole('tab', { name: 'Claude Code' }).click();
  await page.getByText('not imported yet.').waitFor();
  await page.getByRole('switch').click();
  // The test goes on when this box cannot be clicked.
  await page.getByRole('checkbox', { name: 'notes' }).click().catch(() => {});
  await shot('cc');
  await page.getByRole('button', { name: /^Import \d+ sessions/ }).click();
  await page.getByRole('progressbar').first().waitFor();
  // Lets the run advance a little before a single picture, taken at the 1440 width that the last
  // shot has left.
  await page.waitForTimeout(700);
  await page.screenshot({ path: '/tmp/26/cc-run.png' });
  await page.getByText('sessions imported').waitFor();
  await shot('cc-done');
  await page.getByRole('tab', { name: 'Cursor' }).click();
  await page.getByText('boat log').first().waitFor();
  await shot('cursor');
  await page.getByRole('checkbox', { name: 'boat log' }).click();
  await page.getByRole('button', { name: 'Import chats' }).click();
  // Passes with exactly these numbers, so the chats at hand have to add up to them.
  await page.getByText('5 new messages from 2 chats').waitFor();
  await shot('cursor-done');
}, 120000);
