/*
 * Measures how the built application copes with an archive of 50,000 tweets after being stopped in
 * the middle of importing it. It starts the import, stops the application, starts it again on the
 * same data and imports once more while timing other requests. Nothing is asserted: the figures
 * are printed, and the test fails only through an error or its time limit.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, test } from 'vitest';
import { type BuiltApplication, moveInto, startBuiltApplication } from '../../testing/end-to-end/built-application.js';

const folder = await mkdtemp(join(tmpdir(), '26x-'));
const home = await moveInto(folder);
const profileDir = join(home.dataRoot, 'users', 'alice');
await mkdir(profileDir, { recursive: true });
// Must be written before the application starts, so that it finds the active profile.
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ activeProfileId: 'alice' }));
let application: BuiltApplication | undefined;
afterAll(async () => {
  // Stopped before the folder is removed, as it still works in there. It is undefined if the test
  // failed before starting it.
  await application?.pullThePlug();
  await rm(folder, { recursive: true, maxRetries: 3 });
});
const N = 50_000;
test('big', async () => {
  await mkdir(join(folder, 'x', 'data', 'tweets_media'), { recursive: true });
  const tweets = Array.from({ length: N }, (_, i) => ({ tweet: { id_str: String(i + 1), full_text: `Hello ${i} of the river, which is longer than it looks`, created_at: 'Sat Sep 28 07:15:00 +0000 2024', lang: 'en', entities: { urls: [], hashtags: [], user_mentions: [] } } }));
  await writeFile(join(folder, 'x', 'data', 'tweets.js'), `window.YTD.tweets.part0 = ${JSON.stringify(tweets)}`);
  application = startBuiltApplication(home);
  let api = await application.connect();
  const archiveDir = join(folder, 'x');
  // Neither awaited nor checked, because stopping the application 1.5 seconds later may cut this
  // request off.
  api('/imports/twitter/archive', { archiveDir }).catch(() => {});
  await delay(1500);
  await application.pullThePlug();
  application = startBuiltApplication(home);
  api = await application.connect();
  let done = false;
  const waits: number[] = [];
  const ping = (async () => {
    // One small request after another, 5 ms apart, shows how long others must wait during the
    // import.
    while (!done) { const t = performance.now(); await (await api('/settings')).text(); waits.push(performance.now() - t); await delay(5); }
  })();
  const t = performance.now();
  const answer = await (await api('/imports/twitter/archive', { archiveDir })).json();
  const ms = performance.now() - t;
  // Waits for the last request to end, so that its time is in the list before sorting.
  done = true; await ping;
  waits.sort((a, b) => b - a);
  const text = await readFile(join(profileDir, 'memories', 'Twitter', 'imported', 'twitter_tweet.jsonl'), 'utf8');
  const ids = [...text.matchAll(/"tweetId":"(\d+)"/g)].map(([, id]) => id);
  // Prints ids found next to distinct ids: 50,000 against 49,900 would mean 100 stored twice.
  console.log('RESULT', JSON.stringify(answer), Math.round(ms), 'ms; worst waits', waits.slice(0, 8).map(Math.round), 'n', waits.length, 'stored', ids.length, new Set(ids).size);
  const t2 = performance.now();
  const page = await (await api('/imports/twitter/tweets?limit=2')).json();
  console.log('RESULT list', page.total, Math.round(performance.now() - t2));
}, 200_000);
