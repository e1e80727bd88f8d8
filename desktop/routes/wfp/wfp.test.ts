/*
 * Runs the profile, search, stats and timeline routes against one test server that the tests
 * share, with four memos written to its profile folder beforehand. The tests fill it through its
 * other endpoints and read back through /wfp, so later ones see what earlier ones left there. The
 * last two check that sensitive entries and private projects stay out of the answers.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';

const api = await startTestServer();
const { get, post, profileDir } = api;

const shards = join(profileDir, 'memories', 'Memos');
/**
 * Four memos on the harbour are more than the limit of three used below, so a page has to compete
 * with them.
 */
const memories = [1, 2, 3, 4].map((day) => ({
  type: 'memo',
  content: `The harbour is closed on day ${day}`,
}));
await mkdir(shards, { recursive: true });
await writeFile(join(shards, '2026.jsonl'), memories.map((memory) => `${JSON.stringify(memory)}\n`).join(''));

test('other programs read who the user is, with the rules that were given since', async () => {
  await post('/profile', {
    kestrelbAY_profile: {
      generated_at: '2026-03-05T12:00:00.000Z',
      core_profile: { name: 'Ada', micro_prompt: 'I am Ada.' },
    },
  });
  const rule = { content: 'Never deploy on a Friday', category: 'rule' };
  const { added } = (await post('/keystone2/propose', rule)).body;
  // Approval needs the id that the proposal returned, and has to come before the profile is read.
  await post('/keystone2/approve', { id: added.id });
  expect((await get('/wfp/profile')).body).toMatchObject({
    schema_version: '1.0',
    name: 'Ada',
    extensions: { 'com.kestrelbay': { keystones: [{ content: 'Never deploy on a Friday' }] } },
  });
  // The capitals show that the format is lower-cased before it is compared and sent back.
  const { body } = await get('/wfp/profile?format=MICRO_PROMPT');
  expect(body).toMatchObject({ schema_version: '1.0', format: 'micro_prompt' });
  // The order is fixed: profile text, blank line, declarations, and the freshness note last.
  expect(body.content).toMatch(
    /^I am Ada\.\n\nCurrent declarations .*\n- Never deploy on a Friday.*\n\(profile as of 2026-03-0\d\)$/,
  );
  expect((await get('/wfp/profile?format=markdown')).body.content).toContain('**Name:** Ada');
});

test('a search finds memories and pages, and tells what it left out', async () => {
  const page = {
    profileId: 'tester',
    domain: 'Boats',
    title: 'Notes on the harbour',
    content: '<p>Deep</p>',
  };
  await post('/notebook/pages', page);
  // The text abc becomes NaN as a threshold, which JSON writes as null; the search still fills its
  // limit.
  const { body } = await get('/wfp/search?query=harbour&limit=3&min_score=abc');
  expect(body).toMatchObject({
    query: 'harbour',
    count: 3,
    filters_applied: {
      limit: 3,
      min_score: null,
      keystone_index_overlay: 'applied',
      stale_labeling: 'where_dated_v1',
    },
  });
  // The page is put after the second memo, so it survives a limit of three.
  expect(body.results.map(({ type }: { type: string }) => type)).toEqual(['memo', 'memo', 'notebook_page']);
  // By the words of a question, which no page holds as it is.
  const asked = await get('/wfp/search?q=How+deep+is+the+harbour&types=notebook_page');
  expect(asked.body.results).toMatchObject([{ snippet: expect.stringContaining('Deep') }]);
  // The %20 is a single space, and trimming leaves nothing to search for.
  expect(await get('/wfp/search?q=%20')).toEqual({ status: 400, body: { error: 'q is required' } });
});

test('events can be searched, and statistics give a first orientation', async () => {
  for (const content of ['Moved to Oslo', 'Learned to sail']) {
    await post('/timeline/events', { content, eventDate: '2024-05', eventPrecision: 'month' });
  }
  // A bare year works as a bound for an event that is dated by month.
  expect((await get('/wfp/timeline?query=OSLO&from=2024')).body).toMatchObject({
    count: 1,
    events: [{ date: '2024-05', summary: 'Moved to Oslo', category: 'other' }],
    dated_keystones: [],
  });
  expect((await get('/wfp/timeline?from=2025')).body.count).toBe(0);
  const { body } = await get('/wfp/stats');
  expect(body.total_entries).toBeGreaterThan(0);
  // Exactly two, because no earlier test posts a timeline event; the next test adds another.
  expect(body.by_type.timeline_event).toBe(2);
});

test('what the user keeps from outside assistants is in none of the answers', async () => {
  const content = 'The harbour gate opens with 4711';
  const event = { content, eventDate: '2024', eventPrecision: 'year' };
  const { id } = (await post('/timeline/events', event)).body.event;
  const { keystone } = (await post(`/timeline/events/${id}/promote`)).body;
  // The number is visible before the marking, so its absence below is due to the marking.
  expect(JSON.stringify(await get('/wfp/timeline'))).toContain('4711');
  // Only the keystone is marked, yet the event it was promoted from has to vanish as well.
  await post('/keystone2/edit', { id: keystone.id, content, sensitivity: 'high' });
  for (const path of ['profile', 'profile?format=micro_prompt', 'search?q=harbour+gate', 'timeline']) {
    expect(JSON.stringify(await get(`/wfp/${path}`))).not.toContain('4711');
  }

  // While nobody knows what that is.
  const index = join(profileDir, 'memories', 'Keystone', 'keystone_index.json');
  await rm(index);
  // A folder in place of the index file cannot be read as a file. The routes must still answer
  // with 200 and hold the number back.
  await mkdir(index);
  for (const path of ['search?q=harbour+gate', 'timeline']) {
    const { status, body } = await get(`/wfp/${path}`);
    expect(status).toBe(200);
    expect(JSON.stringify(body)).not.toContain('4711');
  }
  // Cleared away so that the next test does not run with an unreadable index.
  await rm(index, { recursive: true });
});

test('what was said in a private project is told to no program, also after the project is deleted', async () => {
  const { id } = (await api.post('/projects/create', { projectName: 'Surgery' })).body;
  const said = { type: 'conversation', content: 'The surgeon found a lump', tags: [`project:${id}`] };
  await writeFile(join(shards, 'surgery.jsonl'), `${JSON.stringify(said)}\n`);
  const find = async () => (await get('/wfp/search?query=surgeon')).body.count;
  // Found once at first, so the zeros that follow come from the changes to the project.
  expect(await find()).toBe(1);
  await api.patch(`/projects/${id}`, { isPrivate: true });
  expect(await find()).toBe(0);
  await api.delete(`/projects/${id}`);
  expect(await find()).toBe(0);
});
