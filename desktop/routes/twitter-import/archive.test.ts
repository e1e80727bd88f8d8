/*
 * Runs the archive import through the API against small archives built on disk, then reads the
 * tweets back to see what was kept. The tests share one server and one temporary folder, and their
 * order matters: the last group needs the folder that the first test wrote. Importing the same
 * archive again is the main tool, as it shows what counts as already known and what is still
 * repaired.
 */
import { mkdtemp, rm, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { type TestFiles, writeFiles } from '../import-ingestion/test-import-profile.js';

const api = await startTestServer();
const folder = await mkdtemp(join(tmpdir(), 'x-archive-'));
afterAll(() => rm(folder, { recursive: true }));
const media = join(api.profileDir, 'profile', 'imported-media', 'twitter');

/**
 * An archive file is a script that assigns a JSON list to a window property, so a reader has to
 * strip the assignment before parsing.
 */
const script = (name: string, list: unknown) => `window.YTD.${name}.part0 = ${JSON.stringify(list)}`;
/**
 * The extra fields are spread last, so they can add to the defaults or override them.
 */
const tweet = (id: string, full_text: string, fields: object = {}) => ({
  tweet: { id_str: id, full_text, created_at: 'Sun Sep 29 09:44:00 +0000 2024', lang: 'en', ...fields },
});
const account = script('account', [{ account: { username: 'rosa', accountId: '28' } }]);

/**
 * With an empty set of files nothing new is written, and the archive already in that folder is
 * imported again.
 */
async function importArchive(name: string, files: TestFiles) {
  const archiveDir = join(folder, name);
  await writeFiles(join(archiveDir, 'data'), files);
  return (await api.post('/imports/twitter/archive', { archiveDir })).body;
}
const list = async (query: string) => (await api.get(`/imports/twitter/tweets?${query}`)).body.tweets;

const photo = (name: string) => ({
  id_str: '184',
  type: 'photo',
  media_url_https: `https://example.org/media/${name}`,
});
/**
 * Each entry is a case of its own. Tweet 4 occurs twice, first with other words and then cut short
 * with a link to a quoted tweet. Part 1 starts with a byte order mark, ends in a semicolon and
 * holds an empty list, which must not count as an error. Part 3 breaks off in the middle and part
 * 4 holds an object instead of a list. The gate picture belongs to tweet 2, a retweet.
 */
const NOW = {
  'account.js': account,
  'tweets.js': script('tweets', [
    tweet('1', 'Locks &gt; weirs. Tea &amp; rain.', { favorite_count: '12' }),
    tweet('2', 'RT @ann: The gate is shut.'),
    tweet('4', 'The same again'),
    tweet('3', 'Two otters. https://t.co/L', {
      entities: { media: [photo('otter1.jpg')] },
      extended_entities: { media: [photo('otter1.jpg'), photo('otter2.png')] },
    }),
  ]),
  'tweets-part1.js': `\uFEFF${script('tweets', [])};`,
  'tweets-part2.js': script('tweets', [
    tweet('4', 'Seven things. One: the map is older than the… https://t.co/Q', {
      entities: { urls: [{ url: 'https://t.co/Q', expanded_url: 'https://x.com/ann/status/99' }] },
    }),
  ]),
  'tweets-part3.js': 'window.YTD.tweets.part3 = [{"tweet": {"id_str": "5"',
  'tweets-part4.js': 'window.YTD.tweets.part4 = {}',
  'note-tweet.js': script('note_tweet', [
    {
      noteTweet: {
        createdAt: '2024-09-29T09:44:00.000Z',
        core: {
          text: 'Seven things. One: the map is older than the river. https://t.co/M',
          urls: [{ shortUrl: 'https://t.co/M', expandedUrl: 'https://maps.org/', displayUrl: 'maps.org' }],
        },
      },
    },
  ]),
  'tweets_media/3-otter1.jpg': 'one',
  'tweets_media/3-otter2.png': 'two',
  'tweets_media/2-gate.jpg': 'of somebody else',
};

test('an archive gives all that the user has written, whole and once, with its pictures', async () => {
  const result = await importArchive('now', NOW);
  // Five entries can be read: 1, 3 and 4 are imported, 2 is a retweet, and the second 4 is a
  // duplicate. The two staged pictures are those of tweet 3.
  expect(result).toMatchObject({
    success: true,
    imported: 3,
    skippedRetweets: 1,
    skippedDuplicates: 1,
    mediaStaged: 2,
    username: 'rosa',
    cancelled: false,
  });
  // A part that cannot be read is reported by name, and the other parts are imported all the same.
  expect(result.errors).toEqual([
    expect.stringMatching(/^Parse tweets-part3\.js: /),
    'Parse tweets-part4.js: not a list',
  ]);
  // Now all four entries that are not retweets are known: 1, 3 and both of 4.
  expect(await importArchive('now', {})).toMatchObject({ imported: 0, skippedDuplicates: 4, mediaStaged: 0 });

  expect(await list('q=locks')).toMatchObject([
    { text: 'Locks > weirs. Tea & rain.', username: 'rosa', publicMetrics: { like_count: 12 } },
  ]);
  // The full words and the link come from the note, which carries no tweet id. That it is a quote
  // shows only in the shortened tweet, so the result has to join both sources.
  const long = {
    id: '4',
    text: 'Seven things. One: the map is older than the river. https://t.co/M',
    urls: [{ url: 'https://t.co/M', expandedUrl: 'https://maps.org/', displayUrl: 'maps.org' }],
  };
  expect(await list('kind=quote')).toMatchObject([long]);
  const [otters] = await list('q=otters');
  expect(otters.timestamp).toBe('2024-09-29T09:44:00.000Z');
  // The first picture is listed under entities and again under extended_entities, yet it must
  // appear once.
  expect(otters.media).toMatchObject([
    { localPath: join(media, '3-otter1.jpg') },
    { localPath: join(media, '3-otter2.png') },
  ]);
  const show = (name: string) => api.request(`/imports/twitter/picture?${new URLSearchParams({ name })}`);
  expect(await (await show('3-otter2.png')).text()).toBe('two');
  // An empty name, a missing file, a path leading out of the folder and the folder itself all get
  // the same 404.
  for (const name of ['', 'gone.png', '../../settings.json', media])
    expect((await show(name)).status).toBe(404);

  const memory = new MemoryManager({
    baseMemoryPath: join(api.profileDir, 'memories'),
    skipMigrations: true,
  });
  const findTweet = async (id: string) =>
    (await memory.getMemories()).find(({ tags }) => tags?.includes(`tweet_id:${id}`))!;
  // Tweet 3 stays deleted: the imports below still count it as a duplicate, and the last check
  // finds no otters.
  await memory.deleteEntriesBatch([(await findTweet('3')).id]);
  // Earlier versions got no more from X itself, and of an archive only the links of that.
  for (const content of ['Seven things. One:… https://t.co/Q', long.text]) {
    // Looked up anew in each round, because the import in between has rewritten the entry and its
    // id may differ.
    const { id, timestamp } = await findTweet('4');
    await memory.replaceMemory(id, { content, timestamp: timestamp!, data: { tweetId: '4' } });
    // The tweet counts as a duplicate, yet its poorer entry is completed: the first round lacks
    // the full text, the second only the link details and the quote.
    expect(await importArchive('now', {})).toMatchObject({ imported: 0, skippedDuplicates: 4 });
    expect(await list('kind=quote')).toMatchObject([long]);
  }
  expect(await list('q=otters')).toEqual([]);
});

test('an archive from before 2022 is read too, but no file that it only points to', async () => {
  const secret = join(folder, 'secret');
  await writeFiles(folder, { secret: 'private' });
  await writeFiles(join(folder, 'old', 'data', 'tweet_media'), { '990-ice.jpg': 'ice' });
  // The link's name fits tweet 990 just as the real picture's does, so only its being a link can
  // keep it out. That is why one picture is staged below, not two.
  await symlink(secret, join(folder, 'old', 'data', 'tweet_media', '990-secret.jpg'));
  // Takes the tweet out of its wrapper. The first file lists bare tweets and the second wrapped
  // ones, and both shapes must be read.
  const { tweet: bare } = tweet('990', 'Ice on the paddle.');
  const result = await importArchive('old', {
    'tweet.js': script('tweet', [bare]),
    'tweet-part1.js': script('tweet', [tweet('991', 'The second part.')]),
  });
  // There is no account.js here, so the username is null and the import still succeeds.
  expect(result).toMatchObject({ imported: 2, mediaStaged: 1, username: null });
  expect(await list('q=paddle')).toMatchObject([
    { media: [{ type: 'photo', url: null, localPath: join(media, '990-ice.jpg') }] },
  ]);
});

// The third row names the data folder itself, one level too deep. It exists only because the first
// test has written it; otherwise the answer would be "Path not found".
test.each([
  ['', 'archiveDir is required'],
  [join(folder, 'nowhere'), `Path not found: ${join(folder, 'nowhere')}`],
  [join(folder, 'now', 'data'), `data/tweets.js not found inside ${join(folder, 'now', 'data')}. Make sure`],
])('refuses %j', async (archiveDir, reason) => {
  const { status, body } = await api.post('/imports/twitter/archive', { archiveDir });
  expect(status).toBe(400);
  expect(body.error).toContain(reason);
});
