import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { cadenceToCron } from '../../utils/feeds/tweet-drafts/managed-task.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createNotificationStore } from '../../utils/jobs/notifications/notification-store.js';
import { createScheduledTaskStore } from '../../utils/jobs/scheduled-tasks/scheduled-task-store.js';
import { startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createSafeFetch } from '../../utils/system/http/safe-fetch.js';
import { createTweetDraftsRoutes } from './index.js';

const clock = createTestClock(Date.UTC(2026, 5, 1, 9, 5, 33));
const notificationStore = createNotificationStore({ clock });
const stores = createTestStore();
let memory: MemoryManager;
let profileRoot = '';

/** Plain pages by their path, whichever site they are on. */
const pages: Record<string, { type?: string; body: string }> = {};
const fetched: string[] = [];
const web = createServer(({ url = '' }, res) => {
  fetched.push(url);
  const page = pages[url];
  res.writeHead(page ? 200 : 404, { 'content-type': page?.type ?? 'text/html' }).end(page?.body);
});
await new Promise<void>((resolve) => web.listen(0, '127.0.0.1', resolve));
afterAll(() => web.close());
const { port } = web.address() as AddressInfo;
const safeFetch = createSafeFetch({
  lookup: (_name, _options, answer) => answer(null, [{ address: '93.184.216.34', family: 4 }]),
  httpsRequest: (options, onResponse) =>
    request({ ...options, host: '127.0.0.1', family: 4, port }, onResponse),
});

const getProfileDir = () => {
  if (!profileRoot) throw new Error('No profile');
  return join(profileRoot, 'profile');
};
const { provider, settingsManager, writeText } = await startTestWriter();
const tasks = createScheduledTaskStore({
  getProfileRoot: getProfileDir,
  settingsManager: settingsManager as never,
  clock,
});
const api = await startTestServer(
  createTweetDraftsRoutes(
    {
      clock,
      debugLog: () => {},
      errands: createTestErrands(),
      getProfileDir,
      getMemoryManager: () => memory as never,
      notificationStore,
      settingsManager: settingsManager as never,
      writeText,
      resolvedPaths: {
        get memoryPath() {
          return join(profileRoot, 'memories');
        },
      } as never,
    },
    { safeFetch },
  ),
);

const fileOf = (path: string) => join(profileRoot, 'profile', 'tweet-drafts', path);
const write = async (path: string, content: unknown) => {
  await mkdir(dirname(fileOf(path)), { recursive: true });
  await writeFile(fileOf(path), typeof content === 'string' ? content : JSON.stringify(content));
};
const saveProfile = async (body: object) => (await api.put('/tweet-drafts/profile', body)).body;
const readProfile = async () => (await api.get('/tweet-drafts/profile')).body;

beforeEach(async () => {
  const store = await stores.open();
  memory = store.memory;
  profileRoot = dirname(store.basePath);
  provider.reset();
  fetched.length = 0;
});

test('without a profile nothing is read or written, but a seed can be asked for', async () => {
  profileRoot = '';
  expect(await api.get('/tweet-drafts')).toEqual({ status: 503, body: { error: 'No active profile' } });
  expect((await api.put('/tweet-drafts/profile', {})).status).toBe(503);
  expect(await api.get('/tweet-drafts/seed-tweet/random')).toEqual({ status: 200, body: { tweet: null } });
});

test('saving the profile keeps one task in step with it, which never runs by itself', async () => {
  expect(await readProfile()).toMatchObject({
    profile: { enabled: false, cadence: 'daily', scheduleTime: '09:00', seedSource: 'none', updatedAt: null },
    managedTask: null,
  });
  const { managedTask } = await saveProfile({ handle: ' @ada ', scheduledTaskId: 'mine', cadence: 'yearly' });
  expect(managedTask).toMatchObject({ name: 'Tweets — daily draft', schedule: '0 9 * * *', enabled: false });
  expect(managedTask).not.toHaveProperty('runHistory');

  await tasks.updateTask(managedTask.id, { enabled: true, exposeHttp: true, code: 'old' });
  expect((await readProfile()).managedTask).toMatchObject({ templateStale: true, enabled: true });
  const again = await saveProfile({ cadence: 'weekly', scheduleTime: '25:75' });
  expect(again).toMatchObject({
    profile: { handle: '@ada', scheduledTaskId: managedTask.id, scheduleTime: '25:75' },
    managedTask: { schedule: '59 23 * * 0', enabled: false, exposeHttp: true },
  });
  expect((await readProfile()).managedTask.templateStale).toBe(false);

  // The first tone profile is switched on by itself, and must not end the drafts.
  await tasks.updateTask(managedTask.id, { enabled: true });
  expect((await saveProfile({ useToneProfile: true })).managedTask.enabled).toBe(true);

  await tasks.deleteTask(managedTask.id);
  expect((await saveProfile({})).profile.scheduledTaskId).not.toBe(managedTask.id);
  expect(await tasks.listTasks()).toHaveLength(1);
});

test('whoever saves the profile learns whether its task runs by itself', async () => {
  const { managedTask } = await saveProfile({});
  await tasks.updateTask(managedTask.id, { enabled: true });
  settingsManager.getSettings().scheduledTasksExecutionEnabled = true;
  expect((await saveProfile({ bio: 'Boats' })).managedTask.effectiveEnabled).toBe(true);
});

test('a profile is saved also when no further task can be stored', async () => {
  for (let count = 0; count < 50; count += 1) await tasks.createTask({});
  expect(await saveProfile({ bio: 'Boats' })).toMatchObject({
    success: true,
    profile: { bio: 'Boats', scheduledTaskId: null },
    managedTask: null,
  });
});

test.each([
  [{ useSources: true, seedFromIngested: true }, {}, 'manual-source'],
  [{ seedSource: 'manual-source' }, { seedFromIngested: true }, 'manual-source'],
  [{ seedSource: 'news-digest' }, { useSources: true }, 'manual-source'],
  [{ seedSource: 'news-digest' }, { seedSource: 'tides' }, 'none'],
  [{ seedSource: 'news-digest' }, { bio: '' }, 'news-digest'],
])('over %j, %j makes drafts start from %s', async (stored, body, seedSource) => {
  await write('profile.json', { ...stored, later: 1 });
  const { profile } = await saveProfile(body);
  expect(profile).toMatchObject({
    later: 1,
    seedSource,
    useSources: seedSource === 'manual-source',
    seedFromIngested: seedSource === 'past-tweet',
  });
});

test('texts of the profile are kept within their limits', async () => {
  const voiceSamples = [' ', { text: 'Ahoy' }, ...Array.from({ length: 12 }, (_, index) => ` ${index} `)];
  const { profile } = await saveProfile({
    voiceSamples,
    offLimits: 'none',
    handle: null,
    bio: 'b'.repeat(2000),
  });
  expect(profile).toMatchObject({ voiceSamples: [...'0123456789'], offLimits: [], handle: '' });
  expect(profile.bio).toHaveLength(1000);
  expect(cadenceToCron('threeTimesWeek', '00:15')).toBe('15 0 * * 1,3,5');
});

test('a draft waits until it is edited, posted or deleted', async () => {
  const create = async (body: object) => (await api.post('/tweet-drafts', body)).body.draft;
  const first = await create({ text: ' hello ', metadata: { a: 1 } });
  expect(first).toMatchObject({
    id: expect.stringMatching(/^2026-06-01T09-05-33_[a-z0-9]{4}$/),
    text: 'hello',
    source: 'manual',
    model: null,
    metadata: { a: 1 },
    charCount: 5,
  });
  expect(notificationStore.getNotifications()).toEqual([]);
  await clock.advance(1000);
  const second = await create({ text: 'x'.repeat(281), source: 'scheduled-task', model: 'm' });
  expect(second.overLimit).toBe(true);
  expect(notificationStore.getNotifications()).toMatchObject([
    {
      type: 'tweet-draft-ready',
      message: `${'x'.repeat(97)}…`,
      targetView: 'tweets',
      meta: { draftId: second.id },
    },
  ]);
  await write('pending/broken.json', '{"text"');
  const drafts = async () => (await api.get('/tweet-drafts')).body.drafts;
  expect(await drafts()).toEqual([second, first]);

  expect((await api.patch(`/tweet-drafts/${second.id}`, { text: 'y'.repeat(280) })).body.draft).toMatchObject(
    {
      overLimit: false,
      editedAt: second.generatedAt,
      model: 'm',
    },
  );
  expect(await api.patch(`/tweet-drafts/${second.id}`, { text: 5 })).toMatchObject({ status: 400 });

  const post = () => api.post(`/tweet-drafts/${second.id}/mark-posted`, { postedUrl: ' ' });
  const answers = await Promise.all([post(), post()]);
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 404]);
  expect((await api.get('/tweet-drafts/posted')).body.posted).toMatchObject([
    { id: second.id, text: 'y'.repeat(280), postedUrl: null, model: 'm' },
  ]);
  const [posted] = await drafts();
  expect(posted).toEqual(first);
  const { draft } = (await api.post(`/tweet-drafts/posted/${second.id}/take-back`)).body;
  expect(draft).toMatchObject({ ...second, text: 'y'.repeat(280), charCount: 280, overLimit: false });
  expect(await drafts()).toEqual([draft, first]);
  expect((await api.get('/tweet-drafts/posted')).body.posted).toEqual([]);
  for (const { id } of [first, second]) {
    expect((await api.delete(`/tweet-drafts/${id}`)).body).toEqual({ success: true });
  }
  expect(await drafts()).toEqual([]);
});

test('the posted log lists the latest hundred, and loses no line that it cannot read', async () => {
  expect(await api.delete('/tweet-drafts/posted/gone')).toMatchObject({
    body: { error: 'No posted log yet' },
  });
  const lines = Array.from({ length: 150 }, (_, index) =>
    JSON.stringify({ id: `id-${index % 149}`, text: index }),
  );
  await write('posted.jsonl', [...lines.slice(0, 149), '{"id": "torn', lines[149]].join('\n'));
  const posted = async () => (await api.get('/tweet-drafts/posted')).body.posted;
  const listed = await posted();
  expect(listed).toHaveLength(100);
  expect(listed[0].text).toBe(149);
  expect((await api.delete('/tweet-drafts/posted/id-0')).status).toBe(200);
  expect(await readFile(fileOf('posted.jsonl'), 'utf8')).toBe(
    [...lines.slice(1, 149), '{"id": "torn', lines[149], ''].join('\n'),
  );
  expect(await api.delete('/tweet-drafts/posted/gone')).toMatchObject({
    body: { error: 'Posted entry not found' },
  });
});

test.each([
  ['delete', '/tweet-drafts/abc', 400, 'Invalid draft id'],
  ['delete', '/tweet-drafts/..%2Fprofile', 400, 'Invalid draft id'],
  ['delete', '/tweet-drafts/none', 404, 'Draft not found'],
  ['patch', '/tweet-drafts/none', 404, 'Draft not found'],
  ['post', '/tweet-drafts', 400, 'text is required'],
  ['post', '/tweet-drafts/sources', 400, 'content is required'],
  ['delete', '/tweet-drafts/sources/none', 400, 'Invalid source id'],
  ['patch', '/tweet-drafts/sources/src_none', 404, 'Source not found'],
] as const)('%s %s is refused: %4$s', async (method, path, status, error) => {
  expect(await api[method](path, {})).toEqual({ status, body: { error } });
});

test('a source is stored once, under a name of its own', async () => {
  const add = async (body: object) => (await api.post('/tweet-drafts/sources', body)).body;
  const { source } = await add({ content: ` ${'a b\n'.repeat(20)}`, label: ' ' });
  expect(source).toMatchObject({ type: 'text', label: `${'a b '.repeat(15)}…`, enabled: true });
  // Two texts may begin alike.
  const longer = await add({ content: `${'a b\n'.repeat(20)} and an end of its own` });
  expect(longer).not.toHaveProperty('wasExisting');
  expect((await api.get('/tweet-drafts/sources')).body.sources).toHaveLength(2);
  await api.delete(`/tweet-drafts/sources/${longer.source.id}`);
  const { source: ideas } = await add({ content: 'One', label: 'Ideas' });
  expect(await add({ content: ' One', label: 'ideas' })).toEqual({ source: ideas, wasExisting: true });
  // Another text under this name would be lost, or take the place of the first.
  for (const other of [{ content: 'Two', label: 'IDEAS' }, { content: 'ideas' }]) {
    expect((await add(other)).error).toMatch(/^“Ideas” is the name of another source/);
  }

  const patch = (body: object) => api.patch(`/tweet-drafts/sources/${ideas.id}`, body);
  expect((await patch({ enabled: 0, content: ' New ' })).body.source).toMatchObject({
    enabled: false,
    content: 'New',
  });
  expect(await patch({ label: source.label })).toMatchObject({ status: 409 });
  expect((await api.delete(`/tweet-drafts/sources/${source.id}`)).status).toBe(200);
  expect((await api.get('/tweet-drafts/sources')).body.sources).toMatchObject([
    { label: 'Ideas', content: 'New' },
  ]);

  const long = await add({ content: ` ${'x'.repeat(50_001)}`, label: 'Long' });
  expect([long.truncated, long.source.content.length]).toEqual([true, 50_000]);

  const page = { type: 'url', sourceUrl: 'https://a.org' };
  await write('sources.json', {
    sources: [
      { ...page, id: 'src_1' },
      { ...page, id: 'src_2', sourceUrl: 'https://A.org ' },
      { id: 'src_0001', label: 'Ideas', content: 'One' },
      { id: 'src_0002', label: 'Ideas', content: 'Two' },
    ],
  });
  // What an older version has left out is there.
  const whole = { ...page, id: 'src_1', label: '', content: '', createdAt: '', enabled: true };
  const namesakes = [{ content: 'One' }, { content: 'Two' }];
  expect((await api.get('/tweet-drafts/sources')).body.sources).toMatchObject([whole, ...namesakes]);
  expect(JSON.parse(await readFile(fileOf('sources.json'), 'utf8')).sources).toHaveLength(3);
  expect((await api.patch('/tweet-drafts/sources/src_0001', { enabled: false })).status).toBe(200);
});

test('a web page becomes a source, and is read only once', async () => {
  pages['/ada/status/12?s=20'] = { body: `<title>Tides</title><p>${'They come and go. '.repeat(5)}</p>` };
  const add = (url: string, more = {}) => api.post('/tweet-drafts/sources/from-url', { url, ...more });
  const list = async () => (await api.get('/tweet-drafts/sources')).body.sources;
  const before = await list();
  // Of what somebody is still writing, no tweet is to tell.
  const { source } = (await add('https://x.com/ada/status/12?s=20', { isForPiece: true })).body;
  expect(source.content).toMatch(/^They come and go/);
  expect(await list()).toEqual(before);
  fetched.length = 0;
  const { body } = await add(' https://x.com/ada/status/12?s=20 ');
  expect(body.source).toMatchObject({
    type: 'tweet_url',
    label: 'Tides',
    content: expect.stringMatching(/^They come and go\./),
    tweetMeta: { username: 'ada', tweetId: '12' },
  });
  expect((await add('HTTPS://X.com/ada/status/12?s=20')).body).toEqual({ ...body, wasExisting: true });
  expect(fetched).toHaveLength(1);
});

test.each([
  ['ftp://a.org', {}, 400, undefined],
  ['https://127.0.0.1/', {}, 400, 'DESTINATION_BLOCKED'],
  ['https://me:secret@a.org/', {}, 400, 'URL_CREDENTIALS_FORBIDDEN'],
  ['https://a.org/gone', {}, 502, undefined],
  ['https://a.org/page', { type: 'application/json', body: '{}' }, 415, undefined],
  ['https://a.org/page', { body: 'x'.repeat(49) }, 422, undefined],
  ['https://a.org/page', { body: 'x'.repeat(5 * 2 ** 20 + 1) }, 413, 'BODY_TOO_LARGE'],
])('%s with %.40j is no source', async (url, page, status, code) => {
  pages['/page'] = { body: '', ...page };
  const answer = await api.post('/tweet-drafts/sources/from-url', { url });
  expect([answer.status, answer.body.code]).toEqual([status, code]);
});

/** As the importers store them. */
const addTweet = (content: string, kind = 'original', data: JsonRecord = {}, more = {}) =>
  memory.addMemory({
    type: 'imported_twitter_memory',
    content,
    tags: ['source:twitter', `tweet_kind:${kind}`, 'tweet_id:12', 'twitter_user:old'],
    data,
    ...more,
  });

test('a tweet of the user’s own is a seed with its photo, if that lies in the profile', async () => {
  await addTweet('t'.repeat(29), 'original', { twitterUsername: 'ada' });
  await addTweet('Somebody else has said all of this before', 'retweet', { twitterUsername: 'ada' });
  const photo = join(profileRoot, 'imported-media', 'kite.JPG');
  await mkdir(dirname(photo));
  await writeFile(photo, 'photo');
  const text = 'The tide takes what the tide has brought';
  const seeds = async (localPath: string) => {
    await addTweet(text, 'quote', {
      twitterUsername: 'ada',
      media: [{ type: 'video' }, { type: 'photo', localPath, width: 5 }],
      quotedTweet: { tweetId: '9', text: ' Tides ', authorUsername: 'ann' },
    });
    return (await api.get('/tweet-drafts/seed-tweet/random')).body;
  };
  expect(await seeds(photo)).toEqual({
    tweet: {
      text,
      timestamp: expect.any(String),
      tweetId: '12',
      username: 'ada',
      media: { mediaType: 'image/jpeg', base64: 'cGhvdG8=', altText: null, width: 5, height: null, bytes: 5 },
      quotedTweet: { tweetId: '9', text: 'Tides', authorUsername: 'ann', authorName: null },
    },
    candidateCount: 1,
  });

  // A record from elsewhere must not have any file of the user's sent to a provider.
  const forgetTweets = async () =>
    memory.deleteEntriesBatch((await memory.getMemories()).map(({ id }) => id));
  const outside = join(dirname((await stores.open()).basePath), 'other.jpg');
  await writeFile(outside, 'secret');
  await forgetTweets();
  expect(await seeds(outside)).toMatchObject({ tweet: { text, media: null }, candidateCount: 1 });

  // Where the profile was before it was restored on this computer.
  await forgetTweets();
  const restored = await seeds('D:\\Kestrelbay\\users\\ada\\imported-media\\kite.JPG');
  expect(restored.tweet.media).toMatchObject({ bytes: 5 });
});

test('tweets of another account are neither a seed nor an example of how this one writes', async () => {
  const tweet = (account: string, userId: string) =>
    addTweet(`A thought of ${account}, at some length`, 'original', {
      twitterUsername: account,
      twitterUserId: userId,
    });
  await tweet('ada_at_home', '1');
  const pick = async () => (await api.get('/tweet-drafts/seed-tweet/random')).body;
  const listOthers = async () => (await api.get('/tweet-drafts/other-accounts')).body.accounts;
  expect(await pick()).toMatchObject({ candidateCount: 1 });
  expect(await listOthers()).toEqual([]);
  await saveProfile({ handle: '@Ada_Writes' });
  expect(await pick()).toEqual({ tweet: null });
  expect(await listOthers()).toEqual(['ada_at_home']);
  await tweet('ada_writes', '2');
  // As the account was called before.
  await tweet('ada_wrote', '2');
  expect(await pick()).toMatchObject({ candidateCount: 2 });
  const { error } = (await api.post('/tweet-drafts/tone-profile/generate')).body;
  expect(error).toMatch(/found 2\. Import more tweets first\. Only those of @Ada_Writes count/);
  // Which of the two is meant, nobody can tell.
  for (const handle of ['', 'Ada of the tides', '@ada-writes']) {
    await saveProfile({ handle });
    expect(await pick()).toEqual({ tweet: null });
    expect(await listOthers()).toEqual(['ada_at_home', 'ada_wrote']);
    expect((await api.post('/tweet-drafts/tone-profile/generate')).body.error).toMatch(
      /^None of your tweets was read: .+ \(@ada_at_home, @ada_wrote\)/,
    );
  }
});

test('the tone profile is read from the user’s own tweets, and replaced only by a better one', async () => {
  const generate = () => api.post('/tweet-drafts/tone-profile/generate');
  for (let index = 0; index < 19; index += 1) await addTweet(`A thought on the tides, number ${index}`);
  await addTweet('Too short');
  await addTweet('An answer to somebody who asked', 'reply');
  expect((await generate()).body.error).toMatch(/^Need at least 20 .+ found 19\. Import more/);

  const publicMetrics = { like_count: 10, retweet_count: 3, reply_count: 1 };
  await addTweet(
    'The best\n\none of them all',
    'original',
    { publicMetrics },
    { timestamp: '2020-01-01T00:00:00Z' },
  );
  provider.reply('Sure!\n```json\n{"formality": "dry"}\n```');
  const { body } = await generate();
  expect(body.toneProfile).toMatchObject({
    profile: { formality: 'dry' },
    sampleSize: 20,
    totalOriginalsAvailable: 20,
    samplePeriod: { oldest: '2020-01-01T00:00:00Z' },
  });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain(
    '\\n1. The best one of them all\\n2. A thought',
  );

  await saveProfile({ useToneProfile: true });
  provider.reply('[1, 2]');
  expect(await generate()).toMatchObject({ status: 502, body: { parseError: null, rawPreview: '[1, 2]' } });
  provider.reply('{"formality": ""}');
  expect((await generate()).status).toBe(502);
  provider.reply('No.');
  expect(await generate()).toMatchObject({ status: 502, body: { parseError: expect.any(String) } });
  provider.fail(401);
  expect((await generate()).body.error).toMatch(/^Lumora chat failed/);
  expect((await api.get('/tweet-drafts/tone-profile')).body).toEqual({ toneProfile: body.toneProfile });

  expect((await api.delete('/tweet-drafts/tone-profile')).body).toEqual({ success: true });
  expect((await api.get('/tweet-drafts/tone-profile')).body).toEqual({ toneProfile: null });
  expect((await readProfile()).profile.useToneProfile).toBe(false);
  expect(await readdir(fileOf('.'))).toEqual(['profile.json']);
});
