/*
 * Tests the trend routes over HTTP, with the real trends service behind them and fakes for X, the
 * language model, the clock and the errands. A test sets what the feed and the searches answer,
 * queues the model's replies, posts a scan and checks the digest, the files and the recorded
 * requests. The HTTP tests share one server, one folder and one clock; beforeEach renews the
 * folder and the answers, but not the clock. The tables near the end call the schedule, query and
 * parsing functions directly.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeX } from '../../testing/fake-x.js';
import { createTwitterAuth } from '../../utils/feeds/twitter-auth/twitter-auth.js';
import { buildTweetQuery } from '../../utils/feeds/twitter-trends/collect/search-interests.js';
import { parseSynthesisResponse } from '../../utils/feeds/twitter-trends/curate/parse-trends.js';
import { computeNextScanTime } from '../../utils/feeds/twitter-trends/trend-schedule.js';
import { createTwitterTrends } from '../../utils/feeds/twitter-trends/twitter-trends.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import type { ApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import { createTwitterTrendsRoutes } from './index.js';

/**
 * The 77 is the userId that beforeEach stores, and the two have to agree for the feed to be found.
 */
const FEED = '/2/users/77/timelines/reverse_chronological';
const SEARCH = '/2/tweets/search/recent';
/** A Wednesday. */
const NOON = new Date(2026, 5, 10, 12).getTime();

const profileRoot = await mkdtemp(join(tmpdir(), 'trends-'));
afterAll(() => rm(profileRoot, { recursive: true }));
/**
 * Emptied in place by beforeEach, because recordUsage keeps pushing to this same array. A push
 * returns the new length, so recordUsage reports true.
 */
const booked: ApiUsage[] = [];
/**
 * Stands at noon until the schedule test moves it, and is not put back. Tests that expect names
 * such as 2026-06-10__120000 must therefore run before that one.
 */
const clock = createTestClock(NOON);
const { provider, settingsManager, writeText } = await startTestWriter();
/**
 * The service, the routes and the stored login all take this one context, so they work on the same
 * folder and the same clock.
 */
const context = {
  errands: createTestErrands(),
  settingsManager,
  writeText,
  debugLog: () => {},
  clock,
  resolvedPaths: { memoryPath: join(profileRoot, 'memories') },
  getProfileDir: () => join(profileRoot, 'profile'),
  usageLog: { recordUsage: async (record: ApiUsage) => booked.push(record) > 0 },
  // Both directions return the text unchanged, so the stored login can be read back without a real
  // key.
  encryptLocal: (text: string) => text,
  decryptLocal: (text: string) => text,
};
/**
 * The routes arm the schedule 5 seconds after they are created, but on the test clock, so this
 * waits for the first advance.
 */
const api = await startTestServer(
  createTwitterTrendsRoutes({ ...context, twitterTrends: createTwitterTrends(context) }),
);
const x = await startFakeX();

const write = async (path: string, content: unknown) => {
  await mkdir(dirname(join(profileRoot, path)), { recursive: true });
  await writeFile(join(profileRoot, path), JSON.stringify(content));
};
/**
 * Ids follow the position: follow('Kites', 'Boats') stores i0 and i1. Without titles the list is
 * empty.
 */
const follow = (...titles: string[]) =>
  write('interests.json', { items: titles.map((title, index) => ({ id: `i${index}`, title })) });
/**
 * Five likes and no language are enough to be selected; the first test shows that one like or
 * German is not. Values in more replace whole fields, so a new public_metrics drops the five
 * likes.
 */
const tweet = (id: number | string, more = {}) => ({
  id: String(id),
  text: `About ${id}`,
  author_id: '5',
  created_at: '2026-06-09T10:00:00.000Z',
  public_metrics: { like_count: 5 },
  ...more,
});
const setFeed = (...tweets: object[]) => x.set(FEED, { body: { data: tweets } });
/**
 * Tweet indices count from 1, in the order the model was shown the tweets. The default interest is
 * one that beforeEach follows, so the trend is kept.
 */
const cite = (tweetIndices: unknown, relatedInterests = ['Kites'], title = 'Kites fly') => ({
  title,
  whyItMatters: 'Wind',
  tweetIndices,
  relatedInterests,
});
const replyTrends = (...trends: object[]) => provider.reply(JSON.stringify({ trends }));
const scan = async () => (await api.post('/twitter-trends/scan')).body;

beforeEach(async () => {
  provider.reset();
  booked.length = 0;
  // There is no force option, so the folder must exist. The writes below create it again, for the
  // next round and for afterAll.
  await rm(profileRoot, { recursive: true });
  await createTwitterAuth(context).writeAuth({
    username: 'ines',
    userId: '77',
    profileImageUrl: null,
    lastSyncAt: null,
    totalImported: 0,
    accessToken: 'access',
  });
  await follow('Kites', 'Boats');
  // Both sources fail unless a test sets them. The "Both sources errored" case depends on it.
  x.set(FEED, { status: 500, body: 'Feed not set' });
  x.set(SEARCH, { status: 500, body: 'Search not set' });
});

test('a scan makes a digest of what the feed and the searches have brought, and the next one leaves that out', async () => {
  await api.put('/twitter-trends/scan-sources', { externalSearchEnabled: true });
  const quote = {
    referenced_tweets: [{ type: 'quoted', id: '90' }],
    attachments: { media_keys: ['m', 'v'] },
  };
  const includes = {
    users: [{ id: '5', username: 'ann', name: 'Ann', verified: true }],
    media: [{ media_key: 'm', type: 'video', preview_image_url: 'https://x.test/p.jpg' }, { media_key: 'v' }],
  };
  // Tweet 1 is filtered out for its language, which leaves 2 and 3 from the feed.
  const feed = [
    tweet(1, { lang: 'de' }),
    tweet(2, { text: 'Kites &amp; kites\nare back', ...quote }),
    tweet(3),
  ];
  x.set(FEED, { body: { data: feed, includes } });
  // This one answer serves both searches. Each returns three tweets and loses tweet 5 for its
  // single like, so four are selected in total. Together with the feed they make three different
  // tweets: 2, 3 and 4.
  x.set(SEARCH, { body: { data: [tweet(3), tweet(4), tweet(5, { public_metrics: { like_count: 1 } })] } });
  // Index 1 is tweet 2, the text '3' is tweet 4, and 9 points at nothing and is dropped. The
  // second trend has only an interest nobody follows, so it disappears.
  replyTrends(cite([1, '3', 9], ['kites', 'KITES', 'Weather']), cite([2], ['Cinema'], 'Films'));
  // The second request of a scan asks for the overview. The callout has nothing but a title and is
  // expected to be dropped.
  provider.reply(JSON.stringify({ overview: 'Windy.', callouts: [{ storyTitle: 'Kites fly' }] }));

  const { digest } = await scan();
  // Three reads are one for the feed and one for each of the two interests. The tweet counts of
  // the sources still include tweets that both brought.
  expect(digest).toMatchObject({
    identifier: '2026-06-10',
    interestsSnapshot: [{ id: 'i0', title: 'Kites', description: '' }, { id: 'i1' }],
    lumoraOverview: { overview: 'Windy.', callouts: [] },
    rawTweetsCount: 3,
    readsConsumed: 3,
    interestsScanned: ['Kites', 'Boats'],
    sources: { feedTweetsCount: 2, searchTweetsCount: 4, searchReadsCount: 2 },
    feedDiagnostic: { returned: 3, filteredOut: 1, selected: 2 },
    perInterestDiagnostics: [{ query: 'Kites -is:retweet lang:en', filteredOut: 1, selected: 2 }, {}],
  });
  // The spellings kites and KITES become the one followed title, and Weather is left out.
  expect(digest.trends).toMatchObject([{ id: 'trend-1', relatedInterests: ['Kites'] }]);
  // Tweet 2 has its author in the feed's includes, so the link carries the name. The search answer
  // has no users, and the link falls back to /i/. Medium v has no type or address and is gone, and
  // quoted tweet 90 was not delivered.
  expect(digest.trends[0].tweets).toMatchObject([
    {
      url: 'https://x.com/ann/status/2',
      authorVerified: true,
      sourceType: 'feed',
      media: [{ type: 'video', url: 'https://x.test/p.jpg' }],
      quotedTweet: { tweetId: '90', unavailable: true },
    },
    { tweetId: '4', url: 'https://x.com/i/status/4', sourceType: 'search' },
  ]);
  const asked = JSON.stringify(provider.requests[0]!.body);
  expect(asked).toContain('Kites & kites are back');
  expect(asked).toContain('[source: search] (matched: Kites)');
  // Usage counts the tweets returned, including those filtered out afterwards: three for each
  // request.
  expect(booked.map(({ model, usage }) => [model, usage])).toEqual([
    ['timeline-reverse-chronological', expect.objectContaining({ resourceCount: 3 })],
    ['search-recent', expect.objectContaining({ resourceCount: 3 })],
    ['search-recent', expect.objectContaining({ resourceCount: 3 })],
  ]);

  // Tweets 2 and 4 are in the first digest and are skipped. Tweet 3 was shown but not cited, so it
  // is still fresh and is now index 1.
  replyTrends(cite([1]));
  const second = (await scan()).digest;
  expect(second).toMatchObject({ identifier: '2026-06-10__120000', skippedDuplicates: 2 });
  expect(second.trends[0].tweets).toMatchObject([{ tweetId: '3' }]);
  // Duplicates are only found once the tweets are fetched, so the reads are spent even though no
  // digest results.
  expect(await scan()).toMatchObject({ reason: 'all-duplicates', readsConsumed: 3 });
  const { digests } = (await api.get('/twitter-trends/digests')).body;
  expect(digests.map(({ identifier }: { identifier: string }) => identifier)).toEqual([
    '2026-06-10__120000',
    '2026-06-10',
  ]);
  expect((await api.get('/twitter-trends/digests/2026-06-10')).body).toEqual({ digest });
});

// Each round needs a new tweet, as an old one would count as a duplicate. The clock does not move,
// so all three digests fall in the same second and need different names.
test('scans of the same second keep all their digests, and one that is started twice is paid for once', async () => {
  for (const id of [1, 2, 3]) {
    setFeed(tweet(id));
    // One scan takes two replies, for the trends and for the overview. With two calls sharing one
    // scan, three rounds make six requests, not twelve.
    for (let call = 0; call < 2; call += 1) replyTrends(cite([1]));
    const [first, second] = await Promise.all([scan(), scan()]);
    expect(first.success).toBe(true);
    expect(second).toEqual(first);
  }
  expect(provider.requests).toHaveLength(6);
  expect(await readdir(join(profileRoot, 'twitter-trends'))).toHaveLength(3);
});

// Each case spoils one step and leaves the others intact, roughly in the order of a scan. Search
// is off by default, so switching off the feed alone leaves no source. In the last case none of
// the indices points at the single tweet: 0 and -1 lie below the first, 12 beyond the last.
test.each<[string, RegExp, () => unknown]>([
  ['not-connected', /not connected/, () => rm(join(profileRoot, 'profile'), { recursive: true })],
  ['no-interests', /No active/, () => follow()],
  [
    'no-selected-interests',
    /scan 1 interest/,
    () => write('twitter-settings.json', { includedInterestIds: ['gone'] }),
  ],
  ['no-sources-enabled', /disabled/, () => write('twitter-settings.json', { feedBasedScan: false })],
  ['no-tweets', /Twitter API 401: .+ \(HTTP 401\)/, () => x.set(FEED, { status: 401, body: 'Who?' })],
  ['no-tweets', /returned 0 tweets/, () => x.set(FEED, { body: { meta: { result_count: 0 } } })],
  [
    'no-tweets',
    /Both sources errored/,
    () => write('twitter-settings.json', { externalSearchEnabled: true }),
  ],
  ['synthesis-error', /errored: .*key.*\.$/, () => provider.fail(401, 'Incorrect key')],
  ['parse-error', /couldn't parse/, () => provider.reply('I would rather not.')],
  ['empty-synthesis', /zero trends from 1 fresh/, () => replyTrends()],
  ['all-off-interest', /like "Kites fly"\)/, () => replyTrends(cite([1], ['Cinema']))],
  ['hydrate-error', /indices/, () => replyTrends(cite([0, -1, 'x', 12]))],
])('a scan without a digest says why: %s, %s', async (reason, note, prepare) => {
  // The no-tweets cases set their own feed or need the failing one from beforeEach.
  if (reason !== 'no-tweets') setFeed(tweet(1));
  await prepare();
  expect(await scan()).toMatchObject({ success: false, reason, note: expect.stringMatching(note) });
  // A failed scan leaves neither a digest nor a missedAt behind.
  expect((await api.get('/twitter-trends/digests')).body).toEqual({ digests: [] });
});

test('searches bring 8 tweets each and 60 in all, the most discussed first', async () => {
  await write('twitter-settings.json', { feedBasedScan: false, externalSearchEnabled: true });
  await follow(...Array.from({ length: 10 }, (_, index) => `Topic ${index}`));
  // Ids are different for every topic, so nothing is lost as a duplicate. The reply count rises
  // with the index, which puts the last tweet of a page first.
  const page = (interest: number) => ({
    body: {
      data: Array.from({ length: 20 }, (_, index) =>
        tweet(interest * 100 + index, { public_metrics: { like_count: 5, reply_count: index } }),
      ),
    },
  });
  x.set(SEARCH, ...Array.from({ length: 10 }, (_, index) => page(index)));
  replyTrends(cite([1, 60], ['Topic 0']));
  const { digest } = await scan();
  // Seven searches bring 56 tweets, the eighth takes that to 64 and the list is cut to 60. The
  // last two topics are not searched.
  expect(digest).toMatchObject({ rawTweetsCount: 60, readsConsumed: 8 });
  // Index 1 is the most discussed tweet of topic 0. Index 60 is the fourth of topic 7, after 719,
  // 718 and 717.
  expect(digest.trends[0].tweets).toMatchObject([{ tweetId: '19' }, { tweetId: '716' }]);
});

test('settings are read with care, and each is changed by itself', async () => {
  await write('twitter-settings.json', {
    scheduleHour: 25.7,
    scheduleDayOfWeek: -3,
    scheduleMinute: '30',
    includedInterestIds: ['i1', '', 5],
    feedBasedScan: 'false',
  });
  // The number 5 is read as the id '5', which matches no interest, so one of two is selected. The
  // text 'false' is no boolean, and the feed stays on with its one read.
  expect((await api.get('/twitter-trends/status')).body).toMatchObject({
    connected: true,
    username: 'ines',
    includedInterestIds: ['i1', '5'],
    interestCount: 2,
    selectedInterestCount: 1,
    feedReads: 1,
    searchReads: 0,
  });
  // Sent together on purpose: each request changes its own fields, and none may overwrite what
  // another has just saved.
  await Promise.all([
    api.put('/twitter-trends/directive', { directive: ' No sports ' }),
    api.put('/twitter-trends/scan-sources', { externalSearchEnabled: true, feedBasedScan: 'no' }),
    api.put('/twitter-trends/schedule', { hour: 24.9, cadence: 'yearly', enabled: false }),
  ]);
  // Hour 24.9 becomes 23, day -3 becomes 0, and the minute given as text falls back to 0. The
  // unknown cadence and the 'no' change nothing.
  expect((await api.get('/twitter-trends/directive')).body).toMatchObject({
    directive: ' No sports ',
    externalSearchEnabled: true,
    feedBasedScan: true,
    scheduleHour: 23,
    scheduleDayOfWeek: 0,
    scheduleMinute: 0,
    scheduleCadence: 'weekly',
  });
  expect((await api.put('/twitter-trends/scan-interests', { includedInterestIds: 'abc' })).status).toBe(400);
  // An empty selection means every interest: two searches and the feed make three reads.
  expect((await api.put('/twitter-trends/scan-interests', { includedInterestIds: [] })).body).toMatchObject({
    selectedInterestCount: 2,
    estimatedReadsPerScan: 3,
  });
  expect((await api.get('/twitter-trends/digests/2026-6-1')).status).toBe(400);
  expect((await api.get('/twitter-trends/digests/2026-06-01')).status).toBe(404);
});

test('the scheduled scan runs at its time, unless the day has its digest', async () => {
  const schedule = async () => (await api.get('/twitter-trends/schedule')).body;
  const at = (day: number, hour: number) => new Date(2026, 5, day, hour).toISOString();
  // Polls, because a scan goes on with files and requests after the clock has been advanced.
  const waitForNext = (next: string) =>
    vi.waitFor(async () => expect((await schedule()).nextScheduledAt).toBe(next));
  await write('twitter-settings.json', { scheduleEnabled: true, scheduleCadence: 'daily', scheduleHour: 12 });
  // The application has just started, at noon.
  await clock.advance(5000);
  // It is five seconds past noon, so today's 12:00 has gone by and tomorrow's is next.
  await waitForNext(at(11, 12));
  const { body } = await api.put('/twitter-trends/schedule', { hour: 18 });
  expect(body).toMatchObject({ enabled: true, cadence: 'daily', nextScheduledAt: at(10, 18) });

  setFeed(tweet(1));
  replyTrends(cite([1]));
  // Six hours lead to 18:00:05, just past the new time.
  await clock.advance(DAY_MS / 4);
  await waitForNext(at(11, 18));
  expect(await readdir(join(profileRoot, 'twitter-trends'))).toEqual(['2026-06-10.json']);
  // ISO times in UTC sort as text in the order of time, so strings can be compared.
  expect((await schedule()).lastScheduledScanAt >= at(10, 18)).toBe(true);

  // Puts a digest in place for the 11th, so the scan due that evening has nothing to do.
  await write('twitter-trends/2026-06-11.json', { trends: [] });
  // Takes away the requests recorded so far, so that the check below sees only new ones.
  x.take(FEED);
  await clock.advance(DAY_MS);
  await waitForNext(at(12, 18));
  expect(x.take(FEED)).toEqual([]);
  // The skipped run still counts as done, otherwise the day would look missed.
  expect((await schedule()).lastScheduledScanAt >= at(11, 18)).toBe(true);
  expect((await api.put('/twitter-trends/schedule', { enabled: false })).body.nextScheduledAt).toBeNull();
});

// The 1st of June 2026 is a Monday.
test.each([
  ['weekly', 1, [1, 6, 59], 1],
  ['weekly', 1, [1, 7, 0], 8],
  ['weekly', 1, [7, 12, 0], 8],
  ['weekly', 6, [7, 12, 0], 13],
  ['daily', 6, [7, 7, 0], 8],
] as const)(
  '%s on day %i, seen on June %j: the next scan is on the %ith',
  (cadence, day, [date, hour, minute], next) => {
    const planned = {
      scheduleCadence: cadence,
      scheduleDayOfWeek: day,
      scheduleHour: 7,
      scheduleMinute: 0,
    };
    // At 6:59 the scan is still due today, but at exactly 7:00 it is already a week away. From
    // Sunday the 7th, day 1 leads to Monday the 8th and day 6 to Saturday the 13th. Daily ignores
    // the day.
    expect(computeNextScanTime(planned, new Date(2026, 5, date, hour, minute).getTime())).toBe(
      new Date(2026, 5, next, 7).getTime(),
    );
  },
);

test.each([
  ['AI, Memory & Context', 'AI Memory Context'],
  ['The and', 'The and'],
  ['Books: "Dune" (novel)', 'Books Dune novel'],
])('%s is searched as %s', (title, words) => {
  // Colons, quotes and brackets have a meaning in X's search syntax, so they must not come through
  // from a title. 'The and' still leaves words to search for.
  expect(buildTweetQuery(title)).toBe(`${words} -is:retweet lang:en`);
});

test('trends keep their place in the answer as their id, whatever the list is called', () => {
  // The first entry has a blank title and is dropped, yet the second keeps the number of its
  // place, trend-2. Of 300 letters 247 remain, which with the dots makes 250. '3' and 3.9 both
  // become 3, and 0 is no valid index.
  const answer = { clusters: [{ title: ' ' }, cite(['3', 3.9, 0], [], 'T'.repeat(300))] };
  expect(parseSynthesisResponse(JSON.stringify(answer))).toMatchObject([
    { id: 'trend-2', title: `${'T'.repeat(247)}...`, tweetIndices: [3, 3] },
  ]);
  // Two lists under unfamiliar names give null, which differs from a list without trends.
  expect(parseSynthesisResponse('{"a": [], "b": []}')).toBeNull();
});
