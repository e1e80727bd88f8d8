import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeX } from '../../testing/fake-x.js';

const TOKENS = '/2/oauth2/token';
const TWEETS = '/2/users/77/tweets';

const x = await startFakeX();
const api = await startTestServer();
const authFile = join(api.profileDir, 'profile', 'twitter-auth.json');
const status = async () => (await api.get('/imports/twitter/status')).body;

/** As the user's own browser comes back, which has no token. */
async function comeBack(query: Record<string, string>): Promise<string> {
  const response = await fetch(`${api.url}/api/imports/twitter/oauth/callback?${new URLSearchParams(query)}`);
  expect(response.status).toBe(200);
  return response.text();
}

/**
 * Goes the way of a real consent: the answers of X are laid down first, then the state from the
 * start request comes back with a code. `tokens` adds fields to the token answer, such as
 * `expires_in`.
 */
async function connect(tokens: object = {}): Promise<string> {
  x.set(TOKENS, { body: { access_token: 'access-1', refresh_token: 'refresh-1', ...tokens } });
  x.set('/2/users/me', { body: { data: { id: '77', username: 'ines' } } });
  const { state } = (await api.post('/imports/twitter/oauth/start', { clientId: ' app ' })).body;
  return comeBack({ code: 'c', state });
}

test('an account is connected once for each consent, and its tokens stay sealed', async () => {
  expect(await status()).toEqual({ connected: false });
  expect((await api.post('/imports/twitter/oauth/start', { clientId: ' ' })).status).toBe(400);

  const { body } = await api.post('/imports/twitter/oauth/start', { clientId: ' app ' });
  const asked = new URL(body.authUrl).searchParams;
  expect([...asked.keys()].join()).toBe(
    'response_type,client_id,redirect_uri,scope,state,code_challenge,code_challenge_method',
  );
  expect(asked.get('redirect_uri')).toBe(`${api.url}/api/imports/twitter/oauth/callback`);
  // The description arrives through the address, so the page must show its markup as text.
  expect(await comeBack({ error: 'denied', error_description: '<b>No</b>', state: body.state })).toContain(
    'request: &lt;b>No',
  );

  x.set(TOKENS, { body: { access_token: 'access-1', refresh_token: 'refresh-1' } });
  x.set('/2/users/me', { body: { data: { id: '77', username: 'ines' } } });
  // The refusal above has not used up the state, so it still connects here. The second return with
  // it fails, because the first has taken it.
  expect(await comeBack({ code: 'c', state: body.state })).toContain('Connected as @ines.');
  expect(await comeBack({ code: 'c', state: body.state })).toContain('expired or unknown');
  const { form } = x.take(TOKENS)[0]!;
  expect(form.get('client_id')).toBe('app');
  // Hashing the verifier sent for the tokens must give the challenge that went out with the
  // browser; that ties both steps to the same consent.
  expect(createHash('sha256').update(form.get('code_verifier')!).digest('base64url')).toBe(
    asked.get('code_challenge'),
  );
  expect(await status()).toMatchObject({ connected: true, username: 'ines', totalImported: 0 });
  // Reads the file itself, since the status would not show whether the tokens and the client id
  // lie there in plain text.
  expect(await readFile(authFile, 'utf8')).not.toMatch(/access-1|refresh-1|"app"/);
});

/**
 * Three tweets for different paths: a plain one with an escaped character, a long one that is both
 * reply and quote, and a retweet that must not be stored even if X sends it. The media key 'gone'
 * has no entry under `includes`.
 */
const PAGE = {
  data: [
    { id: '1', text: 'Tea &amp; rain https://t.co/a', lang: 'en', created_at: '2026-03-01T10:00:00.000Z' },
    {
      id: '2',
      text: 'Quite s… https://t.co/b',
      note_tweet: { text: 'Quite so' },
      created_at: '2026-03-02T10:00:00.000Z',
      referenced_tweets: [
        { type: 'replied_to', id: '8' },
        { type: 'quoted', id: '9' },
      ],
      attachments: { media_keys: ['m1', 'gone'] },
      entities: { urls: [{ url: 'https://t.co/b', expanded_url: 'https://example.org/', start: 3, end: 9 }] },
    },
    { id: '3', text: 'RT @ann: x', referenced_tweets: [{ type: 'retweeted', id: '5' }] },
  ],
  includes: {
    media: [{ media_key: 'm1', type: 'video', preview_image_url: 'https://example.org/p.jpg' }],
    tweets: [{ id: '9', text: ' The &lt;point&gt; ', author_id: '5' }],
    users: [{ id: '5', username: 'ann', name: 'Ann' }],
  },
  meta: { next_token: 'more' },
};

test('a sync brings each tweet once, tells why it ended early, and can be looked through', async () => {
  await connect();
  // 14.5 minutes ahead is told as 15, and the half minute keeps that figure steady while the test
  // runs.
  const resetS = Math.floor(Date.now() / 1000) + 14.5 * 60;
  const limit = { status: 429, headers: { 'x-rate-limit-reset': String(resetS) }, body: '' };
  x.set(TWEETS, { body: PAGE }, limit);
  x.take('');
  const { body } = await api.post('/imports/twitter/sync', {});
  // The retweet is not among the imported, and the refused second request does not count as a
  // fetched page.
  expect(body).toMatchObject({ success: true, imported: 2, skippedDuplicates: 0, pagesFetched: 1 });
  expect(body.errors).toEqual(['Twitter rate limit hit on page 2. Try again in 15 minute(s).']);
  const requests = x.take(TWEETS);
  expect(requests.map(({ query }) => query.get('pagination_token'))).toEqual([null, 'more']);
  expect(requests[0]!.query.get('exclude')).toBe('retweets');

  // Nothing newer, then what is older.
  x.set(TWEETS, { body: {} });
  expect((await api.post('/imports/twitter/sync', {})).body).toMatchObject({
    imported: 0,
    skippedDuplicates: 0,
  });
  expect(await status()).toMatchObject({ totalImported: 2, lastSyncAt: expect.any(String) });
  // One entry for the page of the first sync and two for the empty answers of the second; the
  // refused request adds none. It polls because the sync does not wait for the usage log.
  await expect.poll(async () => (await api.get('/usage/list?provider=twitter')).body.entries).toHaveLength(3);

  const list = async (query: string) => (await api.get(`/imports/twitter/tweets?${query}`)).body;
  // A limit of -5 is raised to 1, while the total still counts both tweets. The newer one comes
  // first.
  expect(await list('limit=-5')).toMatchObject({ total: 2, limit: 1, tweets: [{ id: '2', kind: 'reply' }] });
  expect(await list('q=%20TEA%20')).toMatchObject({
    tweets: [
      {
        id: '1',
        text: 'Tea & rain https://t.co/a',
        kind: 'original',
        username: 'ines',
        media: null,
        urls: null,
      },
    ],
  });
  // This is the tweet listed as a reply above: it can be found under both kinds, though only one
  // is shown. Its text is the long version, and the unknown media key leaves no entry.
  expect(await list('kind=QUOTE')).toMatchObject({
    total: 1,
    tweets: [
      {
        text: 'Quite so',
        media: [{ mediaKey: 'm1', url: 'https://example.org/p.jpg' }],
        urls: [{ expandedUrl: 'https://example.org/', displayUrl: null, start: 3 }],
      },
    ],
  });
});

test('X is paid for each tweet once, and for none that came with an archive', async () => {
  await connect();
  /** Pages of the account as X gives them: two tweets each, the newest first. */
  const sync = async (ids: number[], maxBatches = 10) => {
    // Six ids make three pages. The long prefix gives ids of 19 digits, more than a number holds
    // exactly, so comparing them as numbers would confuse neighbours.
    const pages = Array.from({ length: Math.ceil(ids.length / 2) }, (_, page) =>
      ids.slice(2 * page, 2 * page + 2).map((id) => ({ id: `184031234567890${id}`, text: `Tweet ${id}` })),
    );
    // Each page but the last names a next one. The empty answer after them serves requests that go
    // beyond the pages.
    x.set(
      TWEETS,
      ...pages.map((data, page) => ({ body: { data, meta: { next_token: pages[page + 1] && 'more' } } })),
      { body: {} },
    );
    x.take('');
    const { body } = await api.post('/imports/twitter/sync', { maxBatches });
    // Shows for each request the last four digits of `since_id` and `until_id`: '1006,' asks for
    // what is newer than 1006, ',1003' for what is older than 1003, and ',' sets no limit.
    const limits = x
      .take(TWEETS)
      .map(({ query }) => ['since_id', 'until_id'].map((name) => query.get(name)?.slice(-4) ?? ''));
    return [body.imported, ...limits.map((limit) => limit.join())];
  };
  // Of six, four are read before the limit of pages.
  expect(await sync([1006, 1005, 1004, 1003, 1002, 1001], 2)).toEqual([4, ',', ',']);
  // The first request fetches what is new since 1006, the second goes on below 1003, where the
  // limit of pages had ended the run before.
  expect(await sync([1008, 1007])).toEqual([2, '1006,', ',1003']);
  // The older end gave nothing last time, so it is not asked for again.
  expect(await sync([])).toEqual([0, '1008,']);

  // A second manager writes into the folder of the server's profile, to put tweets there as if
  // from an archive.
  const memory = new MemoryManager({
    baseMemoryPath: join(api.profileDir, 'memories'),
    skipMigrations: true,
  });
  for (const id of ['1012', '1011']) {
    const tags = ['source:twitter-archive', `tweet_id:184031234567890${id}`];
    await memory.addMemory({ type: 'imported_twitter_memory', content: `Tweet ${id}`, tags });
  }
  await connect();
  // Connecting again has dropped the limits, so reading starts at the top. The second page holds
  // only 1012 and 1011, which are already stored, so the third is never asked for.
  expect(await sync([1014, 1013, 1012, 1011, 1010, 1009])).toEqual([2, ',', ',']);
  expect(await sync([])).toEqual([0, '1014,']);

  // More new ones than a run may read: the next one goes on below them.
  expect(await sync([1018, 1017, 1016, 1015], 1)).toEqual([2, '1014,']);
  // 1018 and 1017 were read last time and 1016 and 1015 left out. After the new ones, the second
  // request therefore covers just the gap between 1014 and 1017.
  expect(await sync([1020, 1019])).toEqual([2, '1018,', '1014,1017']);
  // With the gap closed, one request for newer tweets is enough.
  expect(await sync([])).toEqual([0, '1020,']);
});

test.each([
  ['ends soon', 59],
  // What is left of its two hours is unknown.
  ['was given while the clock was ahead', 300 * 24 * 3600],
])('a token that %s is renewed once, also by two who need it', async (_when, expires_in) => {
  await connect({ expires_in });
  x.set(TOKENS, { body: { access_token: 'access-2', refresh_token: 'refresh-2', expires_in: 7200 } });
  x.set(TWEETS, { body: {} });
  x.take('');
  const [sync, other] = await Promise.all([
    api.post('/imports/twitter/sync', {}),
    api.post('/imports/twitter/sync', {}),
  ]);
  // Sorted, because either of the two may be the one that gets through.
  expect([sync.status, other.status].sort()).toEqual([200, 409]);
  const form = new URLSearchParams({
    grant_type: 'refresh_token',
    refresh_token: 'refresh-1',
    client_id: 'app',
  });
  // Exactly one renewal reaches X, with the first refresh token.
  expect(x.take(TOKENS).map((request) => String(request.form))).toEqual([String(form)]);
});

test('a refusal of X is no refusal of the interface, and an account that is gone stays gone', async () => {
  // A lifetime of one second forces a renewal at the next sync.
  await connect({ expires_in: 1 });
  x.set(TOKENS, { status: 401, body: 'revoked' });
  // The 401 of X is answered as 500, so the interface cannot mistake it for a refusal of its own.
  expect(await api.post('/imports/twitter/sync', {})).toEqual({
    status: 500,
    body: { error: 'Token refresh failed: HTTP 401 revoked' },
  });
  expect((await api.post('/imports/twitter/disconnect')).body).toEqual({ success: true });
  // Disconnecting twice succeeds both times.
  expect((await api.post('/imports/twitter/disconnect')).body).toEqual({ success: true });
  expect((await api.post('/imports/twitter/sync', {})).body).toEqual({ error: 'Not connected to Twitter' });
  expect(await status()).toEqual({ connected: false });
});

test('an import that X refuses is no import, also at night', async () => {
  await connect();
  const used = { title: 'CreditsDepleted' };
  x.set(TWEETS, { status: 402, body: used });
  const { errors } = (await api.post('/imports/twitter/sync', {})).body;
  expect(errors).toEqual([`HTTP 402 on page 1: ${JSON.stringify(used)}`]);
  // No time of a sync is noted, as nothing was read; the connection carries the reason instead.
  expect(await status()).toMatchObject({ lastSyncAt: null, problem: errors[0] });
  const { entries } = (await api.get('/jobs/history?days=1')).body;
  // `find` takes the first match, which counts on the history listing the latest job before the
  // successful ones of earlier tests.
  const sync = entries.find(({ type }: { type: string }) => type === 'import-twitter-sync');
  expect(sync).toMatchObject({ status: 'failed', error: errors[0] });

  // A success without anything in it, then one that breaks off.
  const gone = { errors: [{ detail: 'Could not find user' }] };
  x.set(TWEETS, { body: gone });
  // The check answers before its import has ended, hence the polling below.
  await api.get('/imports/twitter/auto-import-check?force=1');
  const problem = `HTTP 200 on page 1: ${JSON.stringify(gone)}`;
  await expect.poll(status).toMatchObject({ lastSyncAt: null, problem });
  const page = { data: [{ id: '70', text: 'Half' }], meta: { next_token: 'more' } };
  // The second answer breaks off in the middle of its JSON, after the first page has already
  // brought a tweet.
  x.set(TWEETS, { body: page }, { body: '{"data": [' });
  expect((await api.post('/imports/twitter/sync', {})).body).toMatchObject({
    imported: 1,
    errors: ['X gave an answer that cannot be read. Try again later.'],
  });
  // One page read is enough for a sync to count: the total grows, the time is set and the problem
  // noted before disappears, although the run ended with an error.
  expect(await status()).toMatchObject({ totalImported: 1, lastSyncAt: expect.any(String) });
  expect(await status()).not.toHaveProperty('problem');
  // Leaves no account behind, which the first check of the next test relies on.
  await api.post('/imports/twitter/disconnect');
});

test('tweets come by themselves at night, as long as the user wants that', async () => {
  const check = async (query = '') =>
    (await api.get(`/imports/twitter/auto-import-check${query}`)).body.action;
  expect(await check('?force=true')).toBe('no-oauth');
  await connect();
  // Without `force` and with untouched settings, the check leaves the import to the nightly
  // schedule.
  expect(await check()).toBe('deferred-to-nightly');
  x.set(TWEETS, { body: { data: [{ id: '50', text: 'By night' }] } });
  expect(await check('?force=TRUE')).toBe('importing');
  // The total appears only once the import behind the answer has finished.
  await vi.waitFor(async () => expect(await status()).toMatchObject({ totalImported: 1 }));
  await api.host.settings.saveSettings({ twitterAutoImportEnabled: false });
  // Even a forced check respects the switch in the settings.
  expect(await check('?force=1')).toBe('disabled');
});

test('retweets of earlier versions can be deleted', async () => {
  const memory = new MemoryManager({
    baseMemoryPath: join(api.profileDir, 'memories'),
    skipMigrations: true,
  });
  // Carries the kind tag and no source tag, which is enough to be purged.
  await memory.addMemory({ type: 'imported_twitter_memory', content: 'x', tags: ['tweet_kind:retweet'] });
  expect((await api.post('/imports/twitter/purge-retweets')).body).toEqual({ deleted: 1 });
  // Once deleted, a retweet is not found again, so the second purge counts none.
  expect((await api.post('/imports/twitter/purge-retweets')).body).toEqual({ deleted: 0 });
});
