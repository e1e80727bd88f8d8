import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';

const server = await startTestServer({ settings: { anthropicApiKey: 'sk-ant-test' } });
await server.post('/bio', { title: 'Byline' });
// Without any task, the screen itself asks what should happen.
await server.post('/scheduled-tasks', { name: 'Fridge', schedule: '0 8 * * *', code: 'return 1;' });
const first = await openInterface({ shell: server.host.shell, url: server.url });

type Place = { way: (string | RegExp)[]; field: string | RegExp };

/** Fields that take more than a few words, by what is pressed to get there. The dialog is the last, as it covers the others. */
const PLACES: Place[] = [
  { way: ['Context', 'Keystones'], field: 'A fact about you that will stay true' },
  { way: ['Feeds', 'Interests', 'Add'], field: 'Description' },
  { way: ['Content', 'Tweets', 'Profile & schedule'], field: 'Voice and tone' },
  { way: ['Content', 'Tweets', 'Sources'], field: 'Add something that drafts may start from' },
  { way: ['Content', 'Bio', /^Byline/], field: 'Lumora workshop' },
  { way: ['Lumora'], field: 'Message to Lumora' },
  { way: ['Tasks', 'Scheduled', 'New Task', 'Write it myself'], field: /^Code/ },
];

async function findField(page: Page, { way, field }: Place) {
  for (const name of way) {
    const [button, entry, tab] = (['button', 'menuitem', 'tab'] as const).map((role) =>
      page.getByRole(role, { name, exact: true }),
    );
    await button!.or(entry!).or(tab!).first().click();
  }
  return page.getByRole('textbox', { name: field, exact: true });
}

test('nothing that was typed and not saved goes with its screen, or with the window', async () => {
  const page = await first.context().newPage();
  await page.goto(first.url());
  for (const [index, place] of PLACES.entries()) {
    const field = await findField(page, place);
    await field.fill(`Gulls, ${index}`);
  }
  // It is written out a moment after the last letter, on a busy machine a long one.
  await page.waitForTimeout(3000);
  await page.goto('chrome://crash').catch(() => {});
  await page.close();

  await first.reload();
  for (const [index, place] of PLACES.entries()) {
    const field = await findField(first, place);
    await expect.poll(() => field.inputValue()).toBe(`Gulls, ${index}`);
  }
});
