/*
 * Checks what the routes tell of a user, as structured data and as a short text for models.
 * `beforeEach` opens a fresh store and starts a server on it, so a test first writes files or
 * memories into `opened` and then asks through `read` or `readRendering`. The clock stands at a
 * fixed moment, which makes ages in days and the dates in answers exact. Profile, keystones and
 * memories come from separate sources, and the tests also cover which source wins and what happens
 * when one fails.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer, type TestServer } from '../../server/test-server.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { createContextProfileRoutes } from './context-profile.js';

const store = createTestStore();
const clock = createTestClock(Date.parse('2026-03-31T12:00:00.000Z'));
/**
 * Counts back in whole days of 86,400,000 ms: `daysAgo(7)` is 2026-03-24 at 12:00 UTC.
 */
const daysAgo = (days: number) => new Date(clock.now() - days * 86_400_000).toISOString();

/**
 * Both are replaced before each test. The helpers below read them when called, so they reach the
 * present store and server.
 */
let opened: Awaited<ReturnType<typeof store.open>>;
let api: TestServer;
beforeEach(async () => {
  opened = await store.open();
  // Profile and keystones share one folder here, the base folder of the opened store.
  const getProfileDir = () => opened.basePath;
  api = await startTestServer(
    createContextProfileRoutes({
      profileStore: createProfileStore({ getProfileDir, debugLog: () => {} }),
      memoryManager: opened.memory,
      keystoneIndexUtils,
      getKeystoneBaseDir: getProfileDir,
      getProfileDir,
      clock,
    }),
  );
});

/**
 * With `undefined` as the profile, JSON leaves the key out and the file holds `{}`: a file that
 * exists but has no profile in it.
 */
const writeProfile = (profile: unknown) =>
  writeFile(
    join(opened.basePath, 'kestrelbAY-profile.json'),
    JSON.stringify({ kestrelbAY_profile: profile }),
  );
const read = async () => (await api.get(`/context-profile?ts=${clock.now()}`)).body;
const readRendering = async () => (await api.get('/profile/micro-rendering')).body;

test('nothing is known of a new user, and that is no failure', async () => {
  const profile = await read();
  expect(profile).toMatchObject({
    identity: { name: '', profession: '', primaryFocus: '', aiSummary: '' },
    surface: { keystoneBullets: [], conversationSummaries: [], recentProjects: [] },
    profile: { tools: { development_tools: [] }, values: [], workingPatterns: { approach: '', notes: '' } },
    dynamicContext: { todayFocus: '', currentBlockers: [], lastUpdated: null },
    microRendering: '',
    metadata: { hasProfile: false, generatedAt: null, generationMethod: null },
  });
  // The sections are listed even without a profile. One without any date counts as updated now,
  // hence 0 days and not stale.
  expect(Object.keys(profile.sectionFreshness)).toHaveLength(8);
  expect(profile.sectionFreshness.dynamic_context).toEqual({
    updated_at: daysAgo(0),
    ttl_days: 7,
    daysSinceUpdate: 0,
    percentOfTTL: 0,
    isStale: false,
  });
  // The short text has nothing to fall back on, so it answers 404 where the full profile answers
  // with empty fields.
  expect(await api.get('/profile/micro-rendering')).toEqual({
    status: 404,
    body: { error: 'No profile found. Generate a profile first.' },
  });
});

test('models learn the name that the user gave in the set-up, until there is a profile', async () => {
  await writeFile(join(opened.basePath, 'identity.json'), '{"name": "Alice", "profession": "Baker"}');
  expect(await read()).toMatchObject({
    identity: { name: 'Alice', profession: 'Baker' },
    metadata: { hasProfile: false },
  });
  await writeProfile({ core_profile: { name: 'Alice Moreau' } });
  // The fallback works field by field: the profile's name wins, while the profession, which it
  // lacks, still comes from the set-up.
  expect((await read()).identity).toMatchObject({ name: 'Alice Moreau', profession: 'Baker' });
});

test('a section grows old by its own time, else by that of the profile', async () => {
  // `core_profile` and `values_and_priorities` have no date of their own and take the 100 days of
  // `generated_at`. The other two bring their own dates.
  await writeProfile({
    generated_at: daysAgo(100),
    section_freshness: {
      dynamic_context: { updated_at: daysAgo(7), ttl_days: 0 },
      working_patterns: { updated_at: daysAgo(3), ttl_days: 2 },
    },
  });
  const { sectionFreshness } = await read();
  // 100 days are 111 percent of a term of 90. A `ttl_days` of 0 is not usable and gives way to 7
  // days; an age of 7 days is then exactly 100 percent, which is not stale yet. Three days of a
  // term of 2 are.
  expect(sectionFreshness).toMatchObject({
    core_profile: { daysSinceUpdate: 100, percentOfTTL: 111, isStale: true },
    values_and_priorities: { percentOfTTL: 56, isStale: false },
    dynamic_context: { ttl_days: 7, percentOfTTL: 100, isStale: false },
    working_patterns: { ttl_days: 2, isStale: true },
  });
});

test('the summary of the profile counts before the one among the memories', async () => {
  await opened.memory.updateIdentitySummary('Remembered');
  expect((await read()).identity.aiSummary).toBe('Remembered');
  // The empty `markdown` is passed over in favour of the older field, and that one still comes
  // before the summary among the memories.
  await writeProfile({ core_profile: { ai_summary: { markdown: '' }, ai_generated_summary: 'Old' } });
  expect((await read()).identity.aiSummary).toBe('Old');
});

test('keystones of projects stay with their projects', async () => {
  await keystoneIndexUtils.updateIndex(opened.basePath, (index) => {
    index.approved = [
      { id: '1', content: 'Lives by the sea', category: 'identity', status: 'superseded' },
      { id: '2', content: 'Ship on Friday', projectId: 'boat' },
      { id: '3', content: 'Likes tea' },
    ];
  });
  const { surface } = await read();
  // The second keystone has a `projectId` and is left out. The status "superseded" does not keep
  // the first one out, and a keystone without a category is shown as a note.
  expect(surface.keystoneBullets).toEqual(['[identity] Lives by the sea', '[note] Likes tea']);
});

test('the ten conversations that were active last are told of', async () => {
  const { memory } = opened;
  // Trip 1 is the latest conversation, but its summary is written first. Sorting by the age of the
  // summaries would put trip 12 on top and fail below.
  for (let number = 1; number <= 12; number += 1) {
    // The summaries are made in the opposite order of the conversations.
    await memory.updateConversationSummary(`My Trip ${number}`, `About trip ${number}`);
    // The `title:` tag leads from the conversation to its summary. The timestamp sets when it was
    // active.
    await memory.addMemory({
      type: 'conversation',
      content: `Trip ${number}`,
      tags: [`conversation:graph-${number}`, `title:My Trip ${number}`],
      timestamp: daysAgo(number),
    });
  }
  const { conversationSummaries } = (await read()).surface;
  expect(conversationSummaries).toHaveLength(10);
  // Titles come back in lower case, although they were given as "My Trip 1".
  expect(conversationSummaries[0]).toEqual({ title: 'my trip 1', recap: 'About trip 1' });
  expect(conversationSummaries[9].title).toBe('my trip 10');
});

test('a broken keystone index or memory store costs only its own part', async () => {
  await writeProfile({ core_profile: { name: 'Ada' } });
  // A folder in the place of the index file makes reading it fail with an error other than "not
  // found".
  await mkdir(join(opened.basePath, 'Keystone', 'keystone_index.json'), { recursive: true });
  const fails = () => Promise.reject(new Error('The store is gone'));
  // Replaces the methods on the very object that the routes were given, so the running server
  // meets the failures.
  Object.assign(opened.memory, { getIdentitySummary: fails, getConversationSummaries: fails });
  expect(await read()).toMatchObject({
    identity: { name: 'Ada', aiSummary: '' },
    surface: { keystoneBullets: [], conversationSummaries: [] },
  });
});

test('a damaged profile is no empty one', async () => {
  // The text breaks off in the middle of a key. Answering with an empty profile would hide the
  // damage, so both routes have to fail with 500.
  await writeFile(join(opened.basePath, 'kestrelbAY-profile.json'), '{"kestrelbAY');
  expect(await api.get('/context-profile')).toMatchObject({ status: 500 });
  expect(await api.get('/profile/micro-rendering')).toMatchObject({ status: 500 });
});

test('the profile becomes a short text without a model', async () => {
  // The lists are longer than the text has room for, and B occurs twice among the tools. The two
  // values lie on either side of the limit of 60 characters.
  await writeProfile({
    core_profile: { name: 'Ada', profession: 'engineer', primary_focus: 'looms' },
    tools_and_workflows: {
      development_tools: ['A', 'B'],
      platforms_used: ['B', 'C'],
      custom_tools: ['D', 'E', 'F'],
    },
    domain_expertise: ['maths', 'music', 'cards', 'gears', 'steam'],
    values_and_priorities: ['x'.repeat(60), 'y'.repeat(61)],
    working_patterns: { approach: 'small_steps' },
    communication_style: { tone: 'warm_conversational' },
    interaction_preferences: { format_pref: 'bullets', autonomy_level: 'ask_first' },
    dynamic_context: { today_focus: 'punching', work_mode: 'ship', last_updated: daysAgo(8) },
  });
  const { rendering, ...facts } = await readRendering();
  // Of five fields of expertise four remain. The tools are joined without the second B and cut
  // after five, so F is missing. The value of 61 letters becomes 57 and three dots, again 60
  // characters, and underscores turn into blanks.
  expect(rendering).toBe(`I'm Ada, engineer. My primary focus is looms.

Expertise: maths, music, cards, gears
Core tools: A, B, C, D, E
Values: ${'x'.repeat(60)}; ${'y'.repeat(57)}...

Working style: small steps. warm conversational communication.
I prefer bullets format, ask first autonomy.

Current focus: punching | Mode: ship
(Dynamic context last updated 8 days ago)`);
  // A token is estimated at four characters, rounded up. The dynamic context is 8 days old, past
  // its 7, and so is named as stale.
  expect(facts).toEqual({
    source: 'template',
    tokenEstimate: Math.ceil(rendering.length / 4),
    generatedAt: daysAgo(0),
    staleFields: ['dynamic_context'],
  });
  // Both routes have to give the same text.
  expect((await read()).microRendering).toBe(rendering);
});

// The first row has a file without a profile, which gives a text and not a 404. In the second the
// old context has nothing to show, so it is not reported as stale. The last two use the stored
// `micro_prompt` word for word, and mark the limit: 8 days are stale, 7 are not.
test.each([
  [undefined, { source: 'template', rendering: "I'm Unknown." }],
  [{ dynamic_context: { last_updated: daysAgo(8) } }, { source: 'template', staleFields: [] }],
  [
    { core_profile: { micro_prompt: 'I weave.' }, dynamic_context: { last_updated: daysAgo(8) } },
    { source: 'llm', rendering: 'I weave.', staleFields: ['dynamic_context'] },
  ],
  [
    { core_profile: { micro_prompt: 'I weave.' }, dynamic_context: { last_updated: daysAgo(7) } },
    { source: 'llm', staleFields: [] },
  ],
])('the rendering of the profile %j', async (profile, expected) => {
  await writeProfile(profile);
  expect(await readRendering()).toMatchObject(expected);
});
