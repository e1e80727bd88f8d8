/*
 * Tests the writing of tweet drafts from the profile's settings to the stored draft, with a fake
 * provider that records what the model is asked. Most tests save the profile, run its managed
 * task, and compare the prompt and the drafts. The server and its profile folder serve the whole
 * file; between tests the provider is reset and the drafts are deleted, but written files and
 * sources stay.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '#shared/values/durations.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
// @ts-expect-error The task's program is plain JavaScript.
import { writeUserMessage } from '../../utils/feeds/tweet-drafts/daily-draft/user-message.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
// Done before the server starts, so that code which reads these variables at start-up already
// finds them.
Object.assign(process.env, provider.env);
// The store tells of every record that it writes.
vi.spyOn(console, 'error').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * Running tasks has to be allowed here, because the helper below goes through the scheduled task's
 * own route.
 */
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5', scheduledTasksExecutionEnabled: true },
});
const write = async (path: string, content: unknown) => {
  await mkdir(dirname(join(api.profileDir, path)), { recursive: true });
  await writeFile(join(api.profileDir, path), JSON.stringify(content));
};

/** Runs the stored task as it runs by the clock, in its own process. */
async function draft(profile: object = {}) {
  // Saving the profile also answers with its managed task, whose id the run needs. The caller's
  // fields come last, so a test can pass enabled: false.
  const { body } = await api.put('/tweet-drafts/profile', { enabled: true, ...profile });
  const { run } = (await api.post(`/scheduled-tasks/${body.managedTask.id}/run`)).body;
  // Read after the run has been answered, so the list includes what that run wrote.
  const { drafts } = (await api.get('/tweet-drafts')).body;
  return { status: run.status, error: run.error, logs: run.logs.map(({ text }: JsonRecord) => text), drafts };
}
/**
 * Looks at the first request since the last reset. A test that drafts twice must reset the
 * provider in between, or it would check the old prompt again.
 */
const asked = () =>
  provider.requests[0]?.body as { system: unknown; messages: { content: unknown }[]; tools?: unknown };
/**
 * Turns the prompt into one string whatever its shape, then undoes the escapes, so that tests can
 * look for plain text with line breaks and quotes.
 */
const systemPrompt = () => JSON.stringify(asked().system).replaceAll('\\n', '\n').replaceAll('\\"', '"');
const userMessage = () => JSON.stringify(asked().messages).replaceAll('\\n', '\n').replaceAll('\\"', '"');

beforeEach(async () => {
  provider.reset();
  // Earlier drafts are quoted in the next prompt, so leftovers would change what later tests see.
  for (const { id } of (await api.get('/tweet-drafts')).body.drafts) await api.delete(`/tweet-drafts/${id}`);
});

test('while drafting is switched off, a run asks nobody', async () => {
  // Being switched off counts as a success with a log line, not as an error.
  expect(await draft({ enabled: false })).toEqual({
    status: 'success',
    error: null,
    logs: ['Tweets profile is disabled — skipping.'],
    drafts: [],
  });
  expect(provider.requests).toEqual([]);
});

test('a draft that the user asks for is written, though none come by themselves and no task may run', async () => {
  const { managedTask } = (await api.put('/tweet-drafts/profile', { enabled: false })).body;
  // This program would fail if it were run. The success below shows that the route uses its own
  // code and not the stored one.
  const stored = { code: 'await fetch("http://127.0.0.1:1/")' };
  await api.patch(`/scheduled-tasks/${managedTask.id}`, stored);
  await api.post('/scheduled-tasks-execution', { enabled: false });
  provider.reply('Tides pay.');
  const { run } = (await api.post('/tweet-drafts/draft-now')).body;
  // Switched on again because the server is shared and later tests run the stored task.
  await api.post('/scheduled-tasks-execution', { enabled: true });
  expect(run).toMatchObject({ status: 'success', error: null });
  expect((await api.get('/tweet-drafts')).body.drafts).toMatchObject([
    { text: 'Tides pay.', source: 'on request' },
  ]);
  // The run is entered in the history of the managed task, although that task's own code was not
  // run.
  expect((await api.get(`/scheduled-tasks/${managedTask.id}`)).body.task.lastRunStatus).toBe('success');
});

test('a draft is written in the user’s voice, and its theme is left alone by the next one', async () => {
  // The descriptors are a bare string and the list of words holds a number. The prompt below still
  // has 'Sound: calm', and 'words: delve' without the 5.
  await write('profile/tweet-drafts/tone-profile.json', {
    // Models write single texts where lists are expected.
    profile: {
      formality: 'dry',
      tone_descriptors: 'calm',
      vocabulary: { avoid: [5, 'delve'] },
      structural_patterns: ['Turns'],
    },
    sampleSize: 20,
  });
  // The quotes around the whole answer are taken off before the draft is stored.
  provider.reply('"Tides are the sea’s way of breathing."');
  const profile = {
    displayName: 'Ada',
    handle: '@ada',
    voiceSamples: ['Short.'],
    offLimits: ['cats', 'dogs'],
  };
  const first = await draft({ ...profile, useToneProfile: true });
  expect(first).toMatchObject({
    status: 'success',
    drafts: [
      {
        text: 'Tides are the sea’s way of breathing.',
        source: 'scheduled-task',
        model: 'claude-sonnet-5',
        threadId: 'tweet-drafts-lumora',
        metadata: null,
      },
    ],
  });
  for (const part of [
    'for Ada (@ada) on',
    '\n1. Short.\n',
    'Never write about: cats, dogs',
    '(none yet — this is the first one)',
    'register: DRY',
    'Sound: calm',
    'words: delve',
    'habits:\n  · Turns\n',
  ]) {
    expect(systemPrompt()).toContain(part);
  }
  expect(userMessage()).toContain('Write a tweet now.');
  // Strangers' texts reach this call, too.
  expect(asked().tools).toBeUndefined();

  provider.reset();
  // This answer also begins and ends with a quote, but the two belong to different quotations.
  // Taking them off would spoil the text, so it stays as it is.
  provider.reply('"Yes," she said. "No."');
  const second = await draft({ useToneProfile: false });
  expect(second.drafts[0].text).toBe('"Yes," she said. "No."');
  // The first draft is the only entry in the list of earlier ones, as 'Answer' follows right after
  // it.
  expect(systemPrompt()).toContain('echoed:\n1. Tides are the sea’s way of breathing.\n\nAnswer');
});

// A lone quote mark counts as empty, since nothing is left once it is taken off.
test.each([
  ['a failed call', () => provider.fail(401), /^Lumora chat failed: .*401/],
  ['an empty answer', () => provider.reply('"'), /^Lumora returned empty text$/],
])('%s is an error, and no draft', async (_, prepare, error) => {
  prepare();
  // The empty list means that nothing was stored, because earlier drafts were deleted before the
  // test.
  expect(await draft()).toMatchObject({ status: 'error', error: expect.stringMatching(error), drafts: [] });
});

const STORY = { title: 'Kites fly', whyItMatters: 'Wind', sources: [{ url: 'https://n.org/a', title: 'N' }] };
const TREND = {
  title: 'Kites',
  whyItMatters: 'Wind',
  tweets: [{ text: 'Look https://t.co/1 up', tweetId: '5', authorUsername: 'ann' }],
};

// Each row holds the kind of seed, the step that provides it, the words expected in the prompt and
// the metadata kept with the draft. Links are cut from the text in the prompt, while the preview
// in the metadata keeps them. The trend without tweets has to be passed over.
test.each([
  [
    'manual-source',
    () => api.post('/tweet-drafts/sources', { content: 'Tides https://a.org/b pay.', label: 'Sea' }),
    'Here is a snippet (Sea) that the user wants commented on or engaged with in a tweet.\n\n"Tides pay."',
    { source: { type: 'text', label: 'Sea', contentPreview: 'Tides https://a.org/b pay.', tweetMeta: null } },
  ],
  [
    'news-digest',
    () => write('news/2026-01-02.json', { stories: [STORY] }),
    'Story: Kites fly\n\nWhy it matters: Wind',
    {
      newsTopic: { title: 'Kites fly', whyItMatters: 'Wind', sourceUrl: 'https://n.org/a', sourceTitle: 'N' },
    },
  ],
  [
    'trending-tweet',
    () => write('twitter-trends/2026-01-02.json', { trends: [{ tweets: [] }, TREND] }),
    '@ann posted:\n"Look up"\n\nIt falls under the trend "Kites": Wind',
    {
      seedTweet: { tweetId: '5', username: 'ann', isTrending: true, sourceTrendTitle: 'Kites', media: null },
    },
  ],
])('a draft may start from %s', async (seedSource, prepare, framing, metadata) => {
  // Runs before the seed exists: the draft is still written, but from the bare prompt. This relies
  // on no earlier test having left a seed of the same kind.
  const without = await draft({ seedSource });
  expect(without.logs).toContainEqual(expect.stringMatching(/ — falling back to bare prompt\.$/));
  expect(userMessage()).toContain('Write a tweet now.');

  provider.reset();
  await prepare();
  const { drafts } = await draft({ seedSource });
  expect(userMessage()).toContain(framing);
  // The draft of the first run is still stored, so the newer one has to come first in the list.
  expect(drafts[0].metadata).toMatchObject(metadata);
});

test('a draft from a tweet of the user’s own sees its photo, but does not keep it', async () => {
  const photo = join(api.profileDir, 'imported-media', 'kite.png');
  await mkdir(dirname(photo));
  // These five bytes are no real picture, so the type image/png cannot come from the content. In
  // base64 they are the 'cGhvdG8=' expected below.
  await writeFile(photo, 'photo');
  // Written by a separate manager into the same folder, so the run has to find the tweet in the
  // stored files.
  await new MemoryManager({ baseMemoryPath: join(api.profileDir, 'memories') }).addMemory({
    type: 'imported_twitter_memory',
    content: 'The tide takes what the tide has brought',
    tags: ['source:twitter', 'tweet_kind:original'],
    data: { media: [{ type: 'photo', localPath: photo }] },
  });
  const { drafts } = await draft({ seedSource: 'past-tweet' });
  expect(userMessage()).toContain('"The tide takes what the tide has brought"');
  expect(userMessage()).toContain('"media_type":"image/png","data":"cGhvdG8="');
  // An exact comparison, which would fail if the data of the photo had been kept beside its size
  // and type.
  expect(drafts[0].metadata.seedTweet.media).toEqual({
    ...{ mediaType: 'image/png', altText: null, width: null, height: null, bytes: 5 },
  });
});

// The ages round in steps: 0.05 years is 0.6 months and gives 1 month, 11.8 months gives 12 and
// not yet a year, 20 months is 1.67 years and gives ~1.5, and 40 months is 3.33 years and gives 3.
test.each([
  [0.05, 'about 1 month ago'],
  [11.8 / 12, 'about 12 months ago'],
  [1.2, 'about 1 year ago'],
  [20 / 12, 'about ~1.5 years ago'],
  [40 / 12, 'about 3 years ago'],
])('a seed of %f years is told to be %s', (years, age) => {
  const timestamp = new Date(Date.now() - years * 365.25 * DAY_MS).toISOString();
  const quotedTweet = { text: 'Tides' };
  // Calls the message writer directly, with no server or model, since just the wording matters
  // here.
  const message = writeUserMessage({ seedTweet: { text: 'Yes', timestamp, quotedTweet } });
  expect(message).toContain(`${age}).\n\nThey were quoting someone else:\n"Tides"`);
});
