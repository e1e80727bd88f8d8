/*
 * Walks one page through the tweet-drafting and trends screens in a real browser and saves a
 * picture of each stage. The page's API calls are forwarded to a test server, while the language
 * model and X are fakes whose answers are set just before the step that needs them. The steps
 * build on one another: the saved profile and added source precede the draft, and the connected
 * account precedes the scan. Nothing is asserted. A stage fails only when an awaited element or
 * call does not arrive, and errors collected on the way are printed at the end.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openPage } from '../../testing/browser.js';
import { servePage } from '../../testing/serve-page.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { startFakeX } from '../../testing/fake-x.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
// Put in place before startTestServer runs, so that anything the server reads from the environment
// at startup already finds the fake provider.
Object.assign(process.env, provider.env);
const x = await startFakeX();
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5', scheduledTasksExecutionEnabled: true },
});
/**
 * Puts a file straight into the server's profile folder, for state that the walk does not create
 * through the screens.
 */
const write = async (path: string, content: unknown) => {
  await mkdir(dirname(join(api.profileDir, path)), { recursive: true });
  await writeFile(join(api.profileDir, path), JSON.stringify(content));
};

const address = await servePage('src/frontend/src/main.ts');
// Eleven stages at two widths give 22 pictures, and the settling pauses alone take 22 × 400 ms, or
// 8.8 seconds. The fixed waits come on top, hence the two-minute limit.
test('look', async () => {
  const page = await openPage();
  const errors: string[] = [];
  page.on('console', (m) => m.type() === 'error' && errors.push(m.text()));
  page.on('pageerror', (e) => errors.push(String(e)));
  // The page is served from one address and the API from another. Swapping the prefix keeps the
  // path and query: address + "api/x" becomes api.url + "/api/x".
  await page.route(`${address}api/**`, async (route) => {
    const url = route.request().url().replace(address, `${api.url}/`);
    // The headers given here replace those of the page, so the content type has to be named again
    // beside the token. A timeout of 0 switches the limit off, so a slow answer is waited for.
    const response = await route.fetch({ url, headers: { 'content-type': 'application/json', 'x-kestrelbay-auth': api.token }, timeout: 0 });
    if (response.status() >= 400) errors.push(`${response.status()} ${route.request().method()} ${url}`);
    await route.fulfill({ response });
  });
  const shot = async (name: string) => {
    // The wide size comes last, so each call leaves the page at 1440 and the next clicks meet the
    // wide layout.
    for (const width of [900, 1440]) {
      await page.setViewportSize({ width, height: 900 });
      await page.waitForTimeout(400);
      await page.screenshot({ path: `/tmp/27-tweets/${name}-${width}.png` });
    }
  };
  await page.goto(address);
  await page.waitForTimeout(3000);

  // A name given as a string also matches as part of a longer name, and Playwright refuses to
  // click when several elements match. Taking the first avoids that, but makes the order on the
  // page matter.
  const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
  await page.setViewportSize({ width: 1440, height: 900 });
  await button('Content').click();
  await page.getByText('Tweets', { exact: true }).first().click();
  await page.getByText('Tell how you write first').waitFor();
  await shot('tweets-empty');
  await button('Set up your voice').click();
  await page.getByRole('textbox', { name: 'Handle' }).fill('@anna');
  await page.getByRole('textbox', { name: 'Display name' }).fill('Anna');
  await button('Save profile').click();
  await page.getByText('Saved — scheduled task disabled').waitFor();
  await page.getByRole('switch', { name: 'Draft tweets for me' }).click();
  await page.waitForTimeout(500);
  await shot('tweets-profile');
  await page.getByRole('tab', { name: 'Sources' }).click();
  await page.getByRole('textbox', { name: 'Text', exact: true }).fill('The tide takes what the tide has brought, and nobody at the harbour is surprised by it.');
  await button('Add text').click();
  await page.getByText('Source added').waitFor();
  await button(/Pick a topic/).click();
  await page.waitForTimeout(600);
  await shot('tweets-topic');
  // Closes what the topic button opened, so that the next picture shows the Sources tab itself.
  await page.keyboard.press('Escape');
  await shot('tweets-sources');
  await page.getByRole('tab', { name: /Voice/ }).click();
  await page.getByText('A source of yours').click();
  await button('Save profile').click();
  await page.waitForTimeout(500);
  // The reply has to be waiting before the click, because the click is what makes the server ask
  // for a draft.
  provider.reply('Tides do not ask. They take what they brought, and the harbour shrugs.');
  await button('Draft one now').click();
  await page.getByText('Draft generated').waitFor();
  await shot('tweets-draft');
  await page.getByRole('tab', { name: 'Tone profile' }).click();
  await button(/Generate/).click();
  await page.waitForTimeout(800);
  await shot('tweets-tone');

  await page.setViewportSize({ width: 1440, height: 900 });
  await button('Feeds').click();
  await page.getByText('Twitter Trends', { exact: true }).first().click();
  await page.waitForTimeout(800);
  await shot('trends-unconnected');
  // Both answers must be set before the callback below, which first trades the code for tokens and
  // then asks who the user is. The id 77 given here returns in the timeline path further down.
  x.set('/2/oauth2/token', { body: { access_token: 'access-1', refresh_token: 'r' } });
  x.set('/2/users/me', { body: { data: { id: '77', username: 'ines' } } });
  // The callback accepts only a state that a start call has handed out, so it is taken from the
  // answer. The code can be any text, since the fake X answers the exchange.
  const { state } = (await api.post('/imports/twitter/oauth/start', { clientId: 'app' })).body;
  await fetch(`${api.url}/api/imports/twitter/oauth/callback?code=c&state=${state}`);
  await write('interests.json', { items: [{ id: 'i1', title: 'Kites' }, { id: 'i2', title: 'Boats' }] });
  // Each step of id adds 3e6 ms, or 50 minutes, of age: tweet 1 is 50 minutes old and tweet 4 is
  // 200. Likes grow from 1234 to 4936, so the rows can be told apart.
  const tweets = [1, 2, 3, 4].map((id) => ({ id: String(id), text: `Kites number ${id} are back, and so is the wind. More at the harbour on Saturday.`, author_id: '5', created_at: new Date(Date.now() - id * 3e6).toISOString(), public_metrics: { like_count: 1234 * id, retweet_count: 12, reply_count: 3 } }));
  // Only the first tweet quotes another one. The author_id 5 of all four leads to the single user
  // under includes, which supplies the name and the verified mark.
  x.set('/2/users/77/timelines/reverse_chronological', { body: { data: [{ ...tweets[0], referenced_tweets: [{ type: 'quoted', id: '90' }] }, ...tweets.slice(1)], includes: { users: [{ id: '5', username: 'ann', name: 'Ann Able', verified: true }] } } });
  // The page was loaded before the account was connected and the interests were written, so it
  // starts afresh to pick up both.
  await page.reload();
  await page.waitForTimeout(1500);
  await button('Feeds').click();
  await page.getByText('Twitter Trends', { exact: true }).first().click();
  await page.waitForTimeout(800);
  await shot('trends-connected');
  // Two replies are queued for one scan: the trends first, then the overview. The callout repeats
  // the trend's title exactly, and the related interest is one of those written above.
  provider.reply(JSON.stringify({ trends: [{ title: 'Kites return to the harbour', whyItMatters: 'Your favourite season begins: three makers announce new designs.', tweetIndices: [1, 2], relatedInterests: ['Kites'] }] }));
  provider.reply(JSON.stringify({ overview: 'A windy week, and everybody talks of the same beach.', callouts: [{ storyTitle: 'Kites return to the harbour', note: 'Saturday is near.' }] }));
  await button('Scan now').click();
  await page.waitForTimeout(2500);
  await shot('trends-list');
  await page.getByText(/1 trend/).first().click();
  await page.waitForTimeout(800);
  await shot('trends-detail');
  await button('Back to digest list').click();
  await button(/Directive/).click();
  await page.waitForTimeout(800);
  await page.getByRole('switch', { name: 'Scan on a schedule' }).click();
  await page.waitForTimeout(500);
  await shot('trends-settings');
  console.log(errors.join('\n'));
  void x; void write; void vi;
}, 120000);
