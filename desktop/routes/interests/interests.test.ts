import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../../server/test-server.js';
import { measureWorkMs } from '../../testing/measure-work.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createInterests } from '../../utils/profile/interests/interests.js';
import { createInterestsRoutes } from './index.js';

const profileRoot = await mkdtemp(join(tmpdir(), 'interests-'));
const resolvedPaths = { memoryPath: join(profileRoot, 'memories') };
const clock = createTestClock();
const { provider, ...writer } = await startTestWriter();
const interests = createInterests({ ...writer, resolvedPaths, debugLog: () => {}, clock });
const api = await startTestServer(createInterestsRoutes({ interests, errands: createTestErrands() }));

afterAll(() => rm(profileRoot, { recursive: true }));
// The clock is not set back, so the exact times in the first test hold because it runs first.
beforeEach(async () => {
  provider.reset();
  await rm(profileRoot, { recursive: true });
  await mkdir(profileRoot);
});

/**
 * Text is written as it stands, which lets a test store broken JSON; other values are turned into
 * JSON.
 */
async function write(path: string, content: unknown) {
  const file = join(profileRoot, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, typeof content === 'string' ? content : JSON.stringify(content));
}

/** A second later than the one before. */
async function add(title: unknown, more = {}) {
  // The list is sorted by time, so interests added at the same instant would have no order to
  // check.
  await clock.advance(1000);
  return api.post('/interests', { title, ...more });
}
const titlesOf = async (query = '') =>
  (await api.get(`/interests?${query}`)).body.items.map(({ title }: { title: string }) => title);
const mine = async () => (await api.post('/interests/mine-from-profile')).body;

test('an interest is added, edited, archived, brought back and deleted', async () => {
  // Keys the service does not use have to survive its writes, as the end of this test checks. The
  // missing items count as an empty list.
  await write('interests.json', { version: 3, colour: 'blue' });
  // None of these is kept as sent: null becomes an empty description, the unknown source becomes
  // manual, and the empty minedFrom is dropped.
  const more = { description: null, source: 'stranger', minedFrom: '' };
  const { item } = (await add(' AI safety ', more)).body;
  expect(item).toEqual({
    id: expect.stringMatching(/^[\w-]{10}$/),
    title: 'AI safety',
    description: '',
    source: 'manual',
    createdAt: '2026-01-01T00:00:01.000Z',
    lastTouchedAt: '2026-01-01T00:00:01.000Z',
    archived: false,
  });
  await add('Kites');
  await clock.advance(1000);
  const path = `/interests/${item.id}`;
  // Only the letter case differs from its own title.
  const edited = { ...item, title: 'AI Safety', lastTouchedAt: '2026-01-01T00:00:03.000Z' };
  // The edit comes in the third second and moves the interest ahead of Kites, added in the second.
  // The description 7 is no text and is ignored.
  expect((await api.patch(path, { title: 'AI Safety', description: 7 })).body).toEqual({ item: edited });
  expect(await titlesOf()).toEqual(['AI Safety', 'Kites']);

  expect((await api.post(`${path}/archive`)).body).toEqual({ item: { ...edited, archived: true } });
  // A value of 1 does not ask for the archived ones, but TRUE does.
  expect(await titlesOf('includeArchived=1')).toEqual(['Kites']);
  expect(await titlesOf('includeArchived=TRUE')).toEqual(['AI Safety', 'Kites']);
  expect((await api.post(`${path}/unarchive`)).body).toEqual({ item: edited });
  expect((await api.delete(path)).body).toEqual({ success: true, id: item.id });
  expect(JSON.parse(await readFile(join(profileRoot, 'interests.json'), 'utf8'))).toMatchObject({
    version: 3,
    colour: 'blue',
    items: [{ title: 'Kites' }],
  });
});

// Titles are compared without regard to letter case, extra spaces and punctuation at the end.
test.each(['  AI SAFETY?! ', 'ai  safety.', 'AI safety'])('%j is an interest already', async (title) => {
  const { id } = (await add('AI safety')).body.item;
  const other = (await add('Kites')).body.item;
  expect(await add(title)).toEqual({
    status: 409,
    body: { error: 'An interest with that title already exists.' },
  });
  // Renaming another interest to the title is refused like adding it, with a message of its own.
  expect(await api.patch(`/interests/${other.id}`, { title })).toEqual({
    status: 409,
    body: { error: 'Another interest with that title already exists.' },
  });
  // An archived interest no longer holds its title, so the same one can be added again.
  await api.post(`/interests/${id}/archive`);
  expect((await add(title)).status).toBe(200);
});

test('what cannot be done is refused', async () => {
  const { id } = (await add('Kites')).body.item;
  expect(await add(' ')).toEqual({ status: 400, body: { error: 'title is required' } });
  const blank = await api.patch(`/interests/${id}`, { title: ' ' });
  expect(blank).toEqual({ status: 400, body: { error: 'title cannot be empty' } });
  const notFound = { status: 404, body: { error: 'Interest not found' } };
  expect(await api.patch('/interests/unknown', {})).toEqual(notFound);
  expect(await api.post('/interests/unknown/archive')).toEqual(notFound);
  expect(await api.delete('/interests/unknown')).toEqual(notFound);
});

test('changes at the same moment are all kept, and so is a damaged file', async () => {
  // Cut off in the middle of a text, as a write that was interrupted might leave it.
  await write('interests.json', '{"items": [{"title": "Cut sho');
  const titles = Array.from({ length: 10 }, (_, index) => `Interest ${index}`);
  // Sent together: if each request read the list before the others had written theirs, some
  // interests would be lost.
  await Promise.all(titles.map((title) => api.post('/interests', { title })));
  expect((await titlesOf()).sort()).toEqual(titles);
  // The broken file is set aside under another name, not overwritten by the new list.
  expect(await readdir(profileRoot)).toContainEqual(expect.stringMatching(/^interests\.json\.damaged-/));
});

test('a model makes topics of what is known of the user', async () => {
  await add('Heavy metal');
  // One fact more than the 60 that are asked about, so Fact 60 has to be missing from the request.
  // The rule is left out for its category.
  await write('memories/Keystone/keystone_index.json', {
    approved: [
      ...Array.from({ length: 61 }, (_, index) => ({ category: 'identity', content: ` Fact ${index} ` })),
      { category: 'rule', content: 'Never use emoji' },
    ],
  });
  await write('profile/kestrelbAY-profile.json', {
    kestrelbAY_profile: {
      core_profile: { profession: 'Weaver' },
      domain_expertise: ['Sails'],
      values_and_priorities: ['Craft'],
    },
  });
  // With the three from the file above this makes seven signals: two named domains, a tool and the
  // bio. The nameless domain does not count, and the bio is cut after at most 400 characters.
  await write('profile.json', {
    domains: ['Sailing', { name: 'Maps', description: 'old ones' }, { description: 'nameless' }],
    tools: { custom_tools: ['Sextant'] },
    bio: `${'b'.repeat(400)}cut`,
  });
  // One of each kind: a title the user has already, one that is too long, a blank one and a good
  // one.
  const topics = [
    { title: 'HEAVY METAL!' },
    { title: 't'.repeat(130) },
    { title: ' ' },
    { title: 'Old maps' },
  ];
  // The JSON is wrapped in a sentence and a code fence, from which it has to be picked out.
  provider.reply(`Here you are:\n\`\`\`json\n${JSON.stringify({ topics, results: [] })}\n\`\`\``);

  const origin = { description: '', source: 'lumora-proposed', minedFrom: 'keystones-synthesis' };
  // The long title becomes 117 letters and three dots, 120 in all. The scanned total is 60 facts
  // plus 7 signals, and the known one is Heavy metal.
  expect(await mine()).toEqual({
    candidates: [
      { title: `${'t'.repeat(117)}...`, ...origin },
      { title: 'Old maps', ...origin },
    ],
    totalScanned: 67,
    alreadyKept: 1,
  });
  const [request] = provider.requests;
  // Turned into JSON once more, so line breaks and quotes appear escaped in the texts compared
  // below.
  const asked = JSON.stringify(request!.body);
  expect(asked).toContain('Here are 60 keystones + 7 profile signals about the user.');
  expect(asked).toContain(
    '[identity] Fact 59\\n\\nProfile signals:\\n[domain] Sails\\n[value] Craft\\n[domain] Sailing\\n[domain] Maps — old ones',
  );
  expect(asked).toContain('do NOT propose duplicates or near-duplicates: \\"Heavy metal\\".');
  expect(asked).not.toMatch(/Fact 60|emoji|nameless|cut/);
  // Mining proposes topics without adding them; the list is as it was.
  expect(await titlesOf()).toEqual(['Heavy metal']);
});

test('why no topics came is told', async () => {
  expect(await mine()).toMatchObject({
    candidates: [],
    totalScanned: 0,
    note: expect.stringMatching(/^No keystones/),
  });
  // With nothing known of the user, the model is not asked at all.
  expect(provider.requests).toEqual([]);

  // A single signal is enough for the model to be asked.
  await write('profile.json', { role: 'Harbour master' });
  provider.reply('I would rather not.');
  expect(await mine()).toMatchObject({
    candidates: [],
    totalScanned: 1,
    note: expect.stringMatching(/couldn't parse as JSON/),
  });
  // A refusal by the provider still gives a normal answer, with the reason in its note.
  provider.fail(401);
  expect(await mine()).toMatchObject({
    candidates: [],
    totalScanned: 1,
    note: expect.stringMatching(/^Synthesis call errored: /),
  });
});

// The x at the end keeps the dots from being trailing punctuation. A pattern that tried again from
// each of the 100,000 dots would need billions of steps and block the server meanwhile.
test('a title of nothing but dots holds nobody up', async () => {
  const workMs = await measureWorkMs(async () => {
    expect((await add(`${'.'.repeat(100_000)}x`)).status).toBeLessThan(500);
  });
  expect(workMs).toBeLessThan(2000);
});
