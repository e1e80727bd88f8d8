/*
 * Tests the news API from request to stored file, on one server shared by all tests. A test fills
 * the search results, queues the model's replies, calls a route and compares the answer with what
 * was written. Replies are used in the order they were queued, and a scan that finds stories takes
 * two: first the stories, then the overview. The clock is not set back between tests, so the one
 * that moves it has to stay last.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startNewsServer } from './news-test-server.js';

const server = await startNewsServer();
const { found, pages, provider, clock, write, read } = server;
beforeEach(() => server.reset());

/**
 * The day on which the server's test clock stands. Digests under this date count as today's.
 */
const TODAY = '2026-06-10';
/**
 * The callout has an empty note, and a scan is expected to drop it: the digest below ends up with
 * no callouts.
 */
const OVERVIEW = { overview: 'A windy day.', callouts: [{ storyTitle: 'Kites fly', note: '' }] };

/**
 * Replaces all interests. Ids follow the position, i0, i1 and so on, and a call without titles
 * leaves an empty list.
 */
const follow = (...titles: string[]) =>
  write('interests.json', { items: titles.map((title, index) => ({ id: `i${index}`, title })) });
/**
 * `more` comes last, so it can also replace the address or the title.
 */
const article = (name: string, more = {}) => ({
  title: name,
  url: `https://news.example/${name}`,
  content: `About ${name}`,
  ...more,
});
const replyJson = (value: unknown) => provider.reply(JSON.stringify(value));
const scan = async () => (await server.post('/news/scan')).body;
/**
 * Asks for the kites article of today's digest unless `more` names another address or adds
 * `force`.
 */
const deepRead = async (more = {}) =>
  (await server.post('/news/deep-read', { date: TODAY, url: 'https://news.example/kites', ...more })).body;

/** A digest whose only story rests on two articles. */
async function writeDigest(date = TODAY, sources = ['kites', 'boats'].map((name) => article(name))) {
  // The story's id is story-1, which a later scan on the same day has to count on from.
  const stories = [{ id: 'story-1', title: 'Kites fly', whyItMatters: 'Wind', sources }];
  await write(`news/${date}.json`, { date, directive: 'No sports', stories });
}

test('settings are the defaults until they are changed, each by itself', async () => {
  const defaults = {
    version: 1,
    directive: '',
    lastUpdated: null,
    dailyScanEnabled: false,
    dailyScanHour: 7,
    dailyScanMinute: 0,
    lastScheduledScanAt: null,
  };
  expect((await server.get('/news/directive')).body).toEqual(defaults);
  // Each bad value is mended by itself: a text in place of a boolean or a number gives the
  // default, while 30 is a number and is only cut to 23.
  await write('news-settings.json', { dailyScanEnabled: 'true', dailyScanHour: 30, dailyScanMinute: '8' });
  expect((await server.get('/news/directive')).body).toEqual({ ...defaults, dailyScanHour: 23 });

  // Sent together, so that each change has to keep what the other one writes to the same file.
  await Promise.all([
    server.put('/news/schedule', { hour: 7.9, minute: 75, enabled: 'yes' }),
    server.put('/news/directive', { directive: ' No sports ' }),
  ]);
  // The directive keeps its spaces, the hour 7.9 is cut to 7, which is also the default, and 'yes'
  // does not switch the scan on.
  expect(await read('news-settings.json')).toEqual({
    ...defaults,
    directive: ' No sports ',
    lastUpdated: new Date(clock.now()).toISOString(),
    dailyScanMinute: 59,
    scheduleChangedAt: new Date(clock.now()).toISOString(),
  });
  expect((await server.put('/news/directive', {})).body).toMatchObject({
    directive: '',
    dailyScanMinute: 59,
  });
});

test('a scan makes a digest of what is new on the interests', async () => {
  await follow('Kites', 'Out of reach', 'Boats');
  // Differs from the found address in the case of the scheme and in the last slash, and must still
  // count as the same article.
  await writeDigest('2026-06-09', [article('OLD', { url: 'HTTPS://news.example/old/' })]);
  // Nine days back. A digest this old no longer makes its articles duplicates, so kites is fresh
  // again, unlike the article from yesterday's digest.
  await writeDigest('2026-06-01', [article('kites')]);
  const dated = article('kites', { published_date: 'Tue, 09 Jun 2026' });
  Object.assign(found, { Kites: [dated, article('old')], Boats: [article('boats')] });
  const story = { title: 'Kites fly', whyItMatters: 'Wind', relatedInterests: ['Kites', ''] };
  // Sources are numbers counted from 1 in the list of fresh articles: 1 is kites, 2 is boats, and
  // 9 names nothing and is dropped. The story with a blank title falls away but keeps its number,
  // so the one after it is story-3.
  const stories = [
    { ...story, sources: [1, 2, 9] },
    { title: ' ' },
    { ...story, title: 'More', sources: null },
  ];
  // The JSON stands between chatter and a code fence, from which the scan has to take it.
  provider.reply(`Sure!\n\`\`\`json\n${JSON.stringify({ stories })}\n\`\`\``);
  replyJson(OVERVIEW);

  const { success, digest } = await scan();
  expect(success).toBe(true);
  // The searches bring kites, old and boats, which makes 3 raw articles. Old is a duplicate, so 2
  // are fresh. The search for 'Out of reach' gets a 500, which is told in searchProblem but does
  // not stop the scan.
  expect(digest).toMatchObject({
    version: 1,
    date: TODAY,
    model: expect.any(String),
    stories: [
      {
        id: 'story-1',
        sources: [
          { title: 'kites', url: 'https://news.example/kites', publishedAt: 'Tue, 09 Jun 2026' },
          { title: 'boats', url: 'https://news.example/boats', publishedAt: '' },
        ],
        relatedInterests: ['Kites'],
      },
      { id: 'story-3', title: 'More', sources: [] },
    ],
    interestsSnapshot: [{ title: 'Kites', description: '' }, { id: 'i1' }, { id: 'i2' }],
    lumoraOverview: { overview: 'A windy day.', callouts: [] },
    rawArticlesCount: 3,
    freshArticlesCount: 2,
    skippedDuplicates: 1,
    searchProblem: 'unreachable',
  });
  expect(await read(`news/${TODAY}.json`)).toEqual(digest);
  expect(server.searches[0]).toMatchObject({ query: 'Kites', topic: 'news', max_results: 5, days: 7 });

  const { digests } = (await server.get('/news/digests')).body;
  // The newest digest comes first, though the files were written in another order.
  expect(digests.map(({ date }: { date: string }) => date)).toEqual([TODAY, '2026-06-09', '2026-06-01']);
  expect(digests[0]).toMatchObject({ storyCount: 2, rawArticlesCount: 3 });
  expect((await server.get(`/news/digests/${TODAY}`)).body).toEqual({ digest });
  const [kites] = digest.interestsSnapshot;
  expect((await server.get('/news/stories')).body.stories[0]).toEqual({
    date: TODAY,
    title: 'Kites fly',
    interestIds: [kites.id],
  });

  // Kites and boats now stand in today's digest and old in yesterday's, so all 3 articles are
  // duplicates and today's file must stay as it is.
  const again = { success: false, reason: 'all-duplicates', rawArticles: 3, skippedDuplicates: 3 };
  // This digest has no date and no titles, and the scan has to cope with it.
  await write(`news/2026-06-08.json`, { stories: [{ sources: [article('boats')] }] });
  expect(await scan()).toMatchObject(again);
  expect(await read(`news/${TODAY}.json`)).toEqual(digest);
});

test('a second scan on a day adds to its digest, and loses nothing that was read', async () => {
  await follow('Kites');
  const deepRead = { summary: 'They fly.', connection: '', fetchedAt: '2026-06-10T07:00:00Z' };
  // Kites has been read deeply already. The second scan must carry that reading over into the
  // digest it writes.
  await writeDigest(TODAY, [article('kites', { deepRead }), article('boats')]);
  const kites = { storyTitle: 'Kites fly', note: 'Read it' };
  const written = await read(`news/${TODAY}.json`);
  await write(`news/${TODAY}.json`, {
    ...written,
    lumoraOverview: { overview: 'Kites today.', callouts: [kites] },
  });
  found.Kites = [article('kites'), article('gales')];
  // Kites is in the digest already, so gales is the only fresh article and source 1 means gales.
  // The reply is a bare list, which is taken as well as an object with `stories`.
  replyJson([{ title: 'Gales come', sources: [1] }]);
  const gales = { storyTitle: 'Gales come', note: 'Tonight' };
  replyJson({ overview: 'Wind.', callouts: [gales] });
  // The new callout goes first, and the earlier one stays although the new reply does not mention
  // it.
  const lumoraOverview = { overview: 'Wind.', callouts: [gales, kites] };
  const { digest } = await scan();
  expect(digest).toMatchObject({
    stories: [
      { id: 'story-1', title: 'Kites fly', sources: [{ deepRead }, {}] },
      { id: 'story-2', title: 'Gales come', sources: [{ title: 'gales' }] },
    ],
    lumoraOverview,
  });
  // The last request is the one for the overview, and it has to show the model what the earlier
  // overview said.
  expect(JSON.stringify(provider.requests.at(-1)!.body)).toContain('Kites today.');
  expect(await read(`news/${TODAY}.json`)).toEqual(digest);

  await follow('Storms');
  found.Storms = [article('squalls')];
  replyJson([{ title: 'Squalls too', sources: [1] }]);
  // Now the overview fails. The third story is added all the same, and the overview of the scan
  // before is kept.
  provider.fail(500);
  expect((await scan()).digest).toMatchObject({ stories: { length: 3 }, lumoraOverview });
});

test('one scan gathers at most 40 articles, and the next one begins with the interests that had to wait', async () => {
  const titles = Array.from({ length: 12 }, (_, index) => `Topic ${index}`);
  await follow(...titles);
  for (const title of titles) {
    // Five articles for each of 12 topics would make 60, so the limit of 40 is reached after 8
    // topics.
    found[title] = [1, 2, 3, 4, 5].map((number) => article(`${title.replace(' ', '-')}-${number}`));
  }
  // 40 is the last valid number. With five articles from each of Topic 0 to Topic 7, it is the
  // fifth of Topic 7.
  replyJson([{ title: 'Story', sources: [40] }]);
  // The overview fails and there is no earlier one to keep, so the digest has null in its place.
  provider.fail(500);
  const { digest } = await scan();
  expect(digest).toMatchObject({ rawArticlesCount: 40, lumoraOverview: null });
  expect(digest.interestsSnapshot).toHaveLength(12);
  expect(digest.stories[0].sources).toMatchObject([{ title: 'Topic-7-5' }]);
  expect(server.searches).toHaveLength(8);
  provider.fail(500);
  await scan();
  // The second scan searches Topic 8 to Topic 11 and does not go back to the first eight, although
  // its synthesis fails.
  expect(server.searches.slice(8).map(({ query }) => query)).toEqual(titles.slice(8));
});

test.each([
  ['no-interests', () => follow()],
  ['no-articles', () => follow('Out of reach')],
  ['parse-error', () => provider.reply('I would rather not.')],
  ['parse-error', () => replyJson({ news: [], rest: [] })],
  ['empty-synthesis', () => replyJson({ stories: [{ title: '' }] })],
  ['synthesis-error', () => provider.fail(401)],
])('a scan without a digest says why: %s', async (reason, prepare) => {
  // With this much a scan could succeed. Each case then spoils one thing: the interests, the
  // search or the model's reply.
  await follow('Kites');
  found.Kites = [article('kites')];
  await prepare();
  // The note is meant for people, so it has to begin with a capital letter and end with a full
  // stop.
  expect(await scan()).toMatchObject({ success: false, reason, note: expect.stringMatching(/^[A-Z].*\.$/) });
  // A failed scan leaves no digest behind, not even an empty one.
  expect((await server.get('/news/digests')).body).toEqual({ digests: [] });
});

test.each([
  [401, 'refused-key', 'does not accept your key'],
  [432, 'used-up-key', 'is used up'],
  [500, 'unreachable', 'No search service answered'],
])('a search that is answered with %i is told as such', async (status, searchProblem, note) => {
  await follow('Kites');
  // A number in place of articles is sent as the status of the search service's answer.
  found.Kites = status;
  const why = { reason: 'no-articles', searchProblem, note: expect.stringContaining(note) };
  expect(await scan()).toMatchObject(why);
});

test('while no search is answered, a scan gives up soon', async () => {
  // Spreads into six interests, a to f, none of which has results, so each search is answered with
  // 500.
  await follow(...'abcdef');
  expect(await scan()).toMatchObject({ searchProblem: 'unreachable' });
  // After the third failure in a row the scan stops asking, and d, e and f are never searched.
  expect(server.searches).toHaveLength(3);
});

test('a scan ends with the press of Stop, also while a search hangs', async () => {
  await follow('Kites', 'Boats');
  found.Kites = null;
  const answer = server.post('/news/scan');
  // Stop may only come once the search has arrived; sooner, there might be no errand to stop yet.
  await vi.waitFor(() => expect(server.searches).toHaveLength(1));
  server.errands.stop('news-scan');
  expect((await answer).status).toBe(409);
  // Boats was not searched any more, so the stop ended the whole scan and not just the hanging
  // search.
  expect(server.searches).toHaveLength(1);
});

test('an article is read whole once, and again only by force', async () => {
  await writeDigest();
  pages['/kites'] =
    `<title>Kites</title><article>${'<p>The wind decides where kites go.</p>'.repeat(30)}</article>`;
  // Without a key the text can come only from the page itself. Boats has no page here, which is
  // why its reading fails further down.
  server.settings.tavilyApiKey = '';
  replyJson({ summary: ' They fly. ', connection: '' });
  // The host is in capitals and a tracking parameter is added, yet this has to find the stored
  // source.
  const url = 'https://NEWS.example/kites?utm_source=mail';
  const first = await deepRead({ url });
  expect(first).toMatchObject({
    success: true,
    cached: false,
    deepRead: { summary: 'They fly.', connection: '' },
  });
  const asked = JSON.stringify(provider.requests[0]!.body);
  expect(asked).toContain('The wind decides where kites go.');
  expect(asked).toContain('No sports');
  // The text 'true' is no force, so the stored reading comes back and the model is not asked a
  // second time.
  expect(await deepRead({ force: 'true' })).toEqual({ ...first, cached: true });
  expect(provider.requests).toHaveLength(1);

  // Neither an unreadable reply nor an empty summary may replace the reading that is already in
  // the file, even by force.
  provider.reply('Not today.');
  expect(await deepRead({ force: true })).toMatchObject({ success: false, reason: 'parse-error' });
  replyJson({ summary: '', connection: 'Much' });
  expect(await deepRead({ force: true })).toMatchObject({ success: false, reason: 'empty-summary' });
  const { stories } = await read(`news/${TODAY}.json`);
  expect(stories[0].sources[0].deepRead).toEqual(first.deepRead);

  expect(await deepRead({ url: 'https://news.example/boats' })).toEqual({
    success: false,
    reason: 'extract-failed',
    note: 'Tavily API key required for article extraction',
  });
  // The settings object is shared by the tests, so the key is put back for those that follow.
  server.settings.tavilyApiKey = 'tvly-secret';
});

test('a deep read changes nothing but its own source, whatever happened while it went on', async () => {
  await writeDigest();
  for (const path of ['/kites', '/boats']) pages[path] = `<p>${'A long article. '.repeat(50)}</p>`;
  // The delay makes the two readings overlap, so both are under way before either is stored.
  for (const summary of ['One', 'Two'])
    provider.reply(JSON.stringify({ summary, connection: '' }), { delayMs: 50 });
  await Promise.all([deepRead(), deepRead({ url: 'https://news.example/boats' })]);
  const { stories } = await read(`news/${TODAY}.json`);
  // Which of the two articles gets which reply is not fixed, so any text will do. What counts is
  // that neither reading has overwritten the other.
  expect(stories[0].sources.map(({ deepRead }: { deepRead: object }) => deepRead)).toEqual([
    expect.objectContaining({ summary: expect.any(String) }),
    expect.objectContaining({ summary: expect.any(String) }),
  ]);

  // While the model holds its reply, the digest is replaced, once by one without stories and once
  // by a mere text. The late reading is still answered, but the newer file must stay as it is.
  for (const newer of [{ date: TODAY, stories: [] }, 'damaged']) {
    await writeDigest();
    const { length } = provider.requests;
    const answer = provider.hold('{"summary": "Late", "connection": ""}');
    const late = deepRead();
    // Once the model has been asked, the digest has been read, so the write below really comes in
    // between. The count starts from `length` because earlier readings are in the list too.
    await vi.waitFor(() => expect(provider.requests).toHaveLength(length + 1));
    await write(`news/${TODAY}.json`, newer);
    answer();
    expect(await late).toMatchObject({ success: true });
    expect(await read(`news/${TODAY}.json`)).toEqual(newer);
  }
});

// A row without content is sent as GET. In `..%2Fnews-settings` the encoded slash stays within one
// part of the path, so the route does match and the date check is what refuses it.
test.each([
  ['/news/deep-read', { date: '2026-6-10', url: 'a' }, 400, 'date must be YYYY-MM-DD'],
  ['/news/deep-read', { date: TODAY, url: ' ' }, 400, 'url is required'],
  ['/news/deep-read', { date: '2026-06-11', url: 'a' }, 404, 'digest not found for date'],
  ['/news/deep-read', { date: TODAY, url: 'https://a.example' }, 404, 'URL not found in this digest'],
  ['/news/digests/2026-6-10', undefined, 400, 'date must be YYYY-MM-DD'],
  ['/news/digests/..%2Fnews-settings', undefined, 400, 'date must be YYYY-MM-DD'],
  ['/news/digests/2026-06-11', undefined, 404, 'digest not found'],
])('%s with %j is refused', async (path, content, status, error) => {
  await writeDigest();
  const answer = content ? server.post(path, content) : server.get(path);
  expect(await answer).toEqual({ status, body: { error } });
});

test('no date that a model makes up leads out of the folder', async () => {
  // The file exists and looks like a digest, so null can only mean that the name was refused, not
  // that nothing was there. The call goes past the routes and their own date check.
  await write('secret.json', { stories: [] });
  expect(await server.news.readDigest('../secret')).toBeNull();
});

test('a scan that was due before the start is told as missed, until there are news or another plan', async () => {
  const at = (day: number, hour: number) => new Date(2026, 5, day, hour).toISOString();
  const readMissed = async () => (await server.get('/news/digests')).body.missedAt;
  expect(await readMissed()).toBeUndefined();
  // The application was opened at noon.
  for (const [dailyScanHour, missedAt] of [
    [7, at(10, 7)],
    [13, at(9, 13)],
  ]) {
    // Written straight to the file, without the time of change that the route would note, so the
    // plan counts as an old one.
    await write('news-settings.json', { dailyScanEnabled: true, dailyScanHour });
    // At noon, 7:00 has passed today, while 13:00 was last due the day before.
    expect(await readMissed()).toBe(missedAt);
  }
  // The plan is at 13:00 by now, last due on 9 June. A digest made on the 10th at 9:00 is later
  // than that, so nothing is missed any more.
  await write(`news/${TODAY}.json`, { date: TODAY, ranAt: at(10, 9), stories: [] });
  expect(await readMissed()).toBeUndefined();
  await server.reset();
  // 7:00 has passed here as well, but the plan was made only at noon, so its first scan is still
  // to come.
  await server.put('/news/schedule', { enabled: true, hour: 7 });
  expect(await readMissed()).toBeUndefined();
  // The change above armed a timer on the shared clock, which would otherwise go off in the next
  // test.
  await server.put('/news/schedule', { enabled: false });
});

test('the daily scan runs at its time, once a day, and tells the user', async () => {
  const at = (day: number, hour: number) => new Date(2026, 5, day, hour).toISOString();
  const schedule = async () => (await server.get('/news/schedule')).body;
  await follow('Kites');
  found.Kites = [article('kites')];
  replyJson([{ title: 'Kites fly', sources: [1] }]);
  replyJson(OVERVIEW);

  await write('news-settings.json', { dailyScanEnabled: true, dailyScanHour: 12 });
  // The application has just started, at noon.
  await clock.advance(5000);
  // It is 12:00:05 by the test clock, just past today's time, so the next scan is tomorrow's.
  await vi.waitFor(async () => expect(await schedule()).toMatchObject({ nextScheduledAt: at(11, 12) }));
  const { body } = await server.put('/news/schedule', { hour: 13 });
  expect(body).toMatchObject({ enabled: true, hour: 13, minute: 0, nextScheduledAt: at(10, 13) });

  const hour = 60 * 60 * 1000;
  // Moves on to 13:00:05, past the new time. The scan then goes on in real time, hence the waiting
  // below.
  await clock.advance(hour);
  await vi.waitFor(async () => expect(await schedule()).toMatchObject({ nextScheduledAt: at(11, 13) }));
  expect(server.notificationStore.getNotifications()).toMatchObject([
    {
      type: 'news-scan-complete',
      message: `1 story curated for ${TODAY}`,
      targetView: 'news',
      meta: { digestDate: TODAY, storyCount: 1 },
    },
  ]);

  // The plan comes due a second time on this day. lastScheduledScanAt moves on, but the user gets
  // no second notification.
  await server.put('/news/schedule', { hour: 14 });
  await clock.advance(hour);
  await vi.waitFor(async () => expect(await schedule()).toMatchObject({ nextScheduledAt: at(11, 14) }));
  // ISO texts of the same form sort by time, so they can be compared as they are.
  expect((await schedule()).lastScheduledScanAt >= at(10, 14)).toBe(true);
  expect(server.notificationStore.getNotifications()).toHaveLength(1);

  // Without interests the next day's scan must fail, and this failure is told to the user. The
  // newest notification stands first.
  await follow();
  await clock.advance(24 * hour);
  await vi.waitFor(() => expect(server.notificationStore.getNotifications()).toHaveLength(2));
  expect(server.notificationStore.getNotifications()[0]).toMatchObject({
    type: 'news-scan-failed',
    message: expect.stringMatching(/^No active interests yet/),
    meta: { reason: 'no-interests' },
  });
  await vi.waitFor(async () => expect(await schedule()).toMatchObject({ nextScheduledAt: at(12, 14) }));
  expect((await server.put('/news/schedule', { enabled: false })).body.nextScheduledAt).toBeNull();
});
