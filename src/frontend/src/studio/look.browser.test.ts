/*
 * Drives the whole writing screen in a real browser against a test server whose model calls go to
 * a fake provider, and takes a screenshot after each stage. One page is shared from the first
 * click to the last, so every step relies on the state that the one before has left. Nothing is
 * compared: the test fails when a locator finds nothing in time.
 */
import { afterAll, test, vi } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// Set before the server starts, so that it already meets the fake addresses when it reads its
// environment.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
/**
 * The working directory is faked only while the server starts, and the screenshots go below the
 * same path.
 */
const cwd = vi.spyOn(process, 'cwd').mockReturnValue('/tmp/20-studio-screen');
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
cwd.mockRestore();
const page = await openInterface({ shell: server.host.shell, url: server.url });
page.on(
  'console',
  (m) => ['error', 'warning'].includes(m.type()) && console.log(m.type(), m.text().slice(0, 600)),
);
page.on('pageerror', (e) => console.log('PAGEERROR', e.message, e.stack?.slice(0, 800)));
const shot = (name: string) => page.screenshot({ path: `/tmp/20-studio-screen/${name}.png` });
/**
 * `exact` keeps 'Draft' from matching longer names that contain it; Playwright ignores it for a
 * regular expression.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('look', async () => {
  // Each action and wait gets 15 seconds, within the 90 seconds of the whole test.
  page.setDefaultTimeout(15000);
  await page.waitForTimeout(2000);
  await shot('0');
  await button('Content').click();
  await page.getByRole('menuitem', { name: 'Writing' }).click();
  await page.getByText('What do you want to write?').waitFor();
  await shot('1-empty');
  await button('New blog post').click();
  await page.getByRole('textbox', { name: 'Draft' }).waitFor();
  await shot('2-new');
  await page
    .getByRole('textbox', { name: 'Title' })
    .fill('How small teams keep their shipping calendars honest');
  // Registered before the click on Draft, since the request goes out with that click. Its heading
  // equals the title typed above.
  provider.reply(
    '# How small teams keep their shipping calendars honest\n\nThe opening paragraph tells what it is about, in a few plain words.\n\n## Why calendars lie\n\nBecause nobody asks those who do the work.\n\n- one\n- two\n\n## What helps\n\nAsking them.',
    { to: 'openai' },
  );
  await button('Draft').click();
  await page.getByText('Because nobody asks').waitFor();
  await shot('3-draft');
  // The first suggestion names a passage and its replacement, the second has only a reason, so
  // both forms get shown. The revised draft changes the opening sentence, adds a third list item
  // and ends in "weekly", which gives the diff both additions and removals.
  provider.reply(
    JSON.stringify({
      assessment: 'Clear and short. The opening could promise more.',
      suggestions: [
        {
          type: 'tone',
          severity: 'high',
          original: 'in a few plain words',
          suggested: 'plainly',
          reason: 'Shorter.',
        },
        { type: 'llm_ism', severity: 'medium', reason: 'Beware of lists of three.' },
      ],
      revisedDraft:
        '# How small teams keep their shipping calendars honest\n\nThe opening paragraph plainly tells what it is about.\n\n## Why calendars lie\n\nBecause nobody asks those who do the work.\n\n- one\n- two\n- three\n\n## What helps\n\nAsking them, weekly.',
    }),
    { to: 'openai' },
  );
  await button('Refine').click();
  // `first()` is needed because Playwright rejects a locator that matches several elements here.
  await page.getByText('Clear and short').first().waitFor();
  await shot('4-refined');
  await page.getByText('Diff', { exact: true }).click();
  await shot('5-diff');
  await page.getByRole('tab', { name: 'Sources' }).click();
  await shot('6-sources');
  await page.getByRole('tab', { name: 'Keywords' }).click();
  await button('Find keywords').click();
  await shot('7-keywords');
  await page.keyboard.press('Escape');
  await page.setViewportSize({ width: 900, height: 700 });
  await shot('8-900');
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('region', { name: 'Revision History' }).getByRole('button').first().click();
  await shot('9-history');
}, 90000);
