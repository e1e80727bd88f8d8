/*
 * Sends real HTTP requests to the idea routes, backed by a store in a temporary folder and a test
 * clock, and checks three things: the answers, the stored file and the changes reported for the
 * record. Server, store and folder are made once and shared. Before each test the folder is
 * emptied and the list of changes replaced, so no test sees another's ideas. `add` and `list`
 * unwrap the answers for the tests that only need the data.
 */
import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../../server/test-server.js';
import { createIdeaStore } from '../../utils/profile/ideas/idea-store.js';
import { createIdeaRoutes } from './index.js';

const profileRoot = await mkdtemp(join(tmpdir(), 'ideas-'));
const ideaStore = createIdeaStore({ profilesRoot: '', clock: createTestClock() });
let changes: string[] = [];
/**
 * These requests name no profile, so the ideas land in the folder that holds `memoryPath`; that is
 * where the first test looks for `ideas.json`.
 */
const api = await startTestServer(
  createIdeaRoutes({
    ideaStore,
    resolvedPaths: { memoryPath: join(profileRoot, 'memories'), projectsPath: '', codebasePath: '' },
    // The callback looks up `changes` at the time of each call, so it fills the new array that
    // `beforeEach` assigns. Area and text are joined, as in 'ideas: Built: A paper map'.
    recordChange: (...change) => void changes.push(change.join(': ')),
  }),
);
afterAll(() => rm(profileRoot, { recursive: true }));
beforeEach(async () => {
  changes = [];
  // Without `force`, removing a missing folder would fail. The folder is there because `mkdtemp`
  // made it for the first test and `mkdir` puts it back for the next.
  await rm(profileRoot, { recursive: true });
  await mkdir(profileRoot);
});

const add = async (summary: string, more = {}) => (await api.post('/ideas', { summary, ...more })).body.idea;
const list = async (query = '') => (await api.get(`/ideas?${query}`)).body;

test('an idea keeps where it came from, through all that becomes of it', async () => {
  const origin = {
    originalContext: 'What if the map were paper?',
    sourceConversationId: 'graph-1',
    sourceMemoryId: 'memory-1',
    sourceTimestamp: '2025-03-01T10:00:00.000Z',
    theme: 'Feature',
    reasoning: 'They like maps',
  };
  // The `id` sent here must be ignored, the summary trimmed and the source lower-cased.
  const idea = await add('  A paper map ', { ...origin, id: 'mine', source: 'Proposed' });
  expect(idea).toEqual({
    ...origin,
    id: expect.stringMatching(/^idea_[0-9a-z]+_[0-9a-z]{6}$/),
    summary: 'A paper map',
    status: 'open',
    source: 'proposed',
    createdAt: '2026-01-01T00:00:00.000Z',
    completedAt: null,
    notes: null,
  });
  const path = `/ideas/${idea.id}`;
  for (const [action, status] of [
    ['built', 'built'],
    ['shelve', 'shelved'],
    ['dismiss', 'dismissed'],
  ]) {
    const { body } = await api.post(`${path}/${action}`, {});
    // Each closing status sets `completedAt`, also when the idea goes straight from one to the
    // next. The clock stands still, so the time equals that of creation.
    expect(body.idea).toEqual({ ...idea, status, completedAt: '2026-01-01T00:00:00.000Z' });
  }
  // Reopening clears `completedAt` again, which makes the idea equal to the one first added.
  expect((await api.post(`${path}/reopen`, {})).body.idea).toEqual(idea);
  await api.patch(path, { summary: 'A cloth map', notes: 'Linen' });
  // A null empties a field, while fields left out keep their value: summary and notes survive this
  // call.
  await api.patch(path, { theme: null });
  const changed = { ...idea, summary: 'A cloth map', notes: 'Linen', theme: null };
  expect((await api.get(path)).body).toEqual(changed);
  expect(JSON.parse(await readFile(join(profileRoot, 'ideas.json'), 'utf8'))).toEqual([changed]);
  expect((await api.delete(path)).body).toEqual({ success: true, deleted: idea.id });
  // The texts carry the summary as it is after the change, so the first update already reads 'A
  // cloth map'.
  expect(changes).toEqual([
    'ideas: Added (proposed): A paper map',
    'ideas: Built: A paper map',
    'ideas: Shelved: A paper map',
    'ideas: Dismissed: A paper map',
    'ideas: Reopened: A paper map',
    'ideas: Updated: A cloth map',
    'ideas: Updated: A cloth map',
    'ideas: Deleted: A cloth map',
  ]);
});

test('ideas are found by theme, status and source', async () => {
  await add('Map', { theme: 'Feature' });
  await add('Boat', { theme: 'project', source: 'mined' });
  const { id } = await add('Kite');
  await api.post(`/ideas/${id}/shelve`, {});
  // Case is ignored in the theme. `count` is the number of matches, `total` takes in the shelved
  // Kite too.
  expect(await list('theme=FEATURE')).toMatchObject({ ideas: [{ summary: 'Map' }], count: 1, total: 3 });
  expect(await list('source=mined')).toMatchObject({ ideas: [{ summary: 'Boat' }] });
  expect(await list('status=shelved')).toMatchObject({ ideas: [{ summary: 'Kite' }] });
  expect((await api.get('/ideas/stats')).body).toEqual({
    open: 2,
    built: 0,
    shelved: 1,
    dismissed: 0,
    total: 3,
  });
});

// The two rows for '/unknown/built' fix the order of the checks: without a body the answer is 400,
// and only with one is the idea looked for and found missing.
test.each([
  ['POST', '', { summary: ' ' }, 400, 'summary is required'],
  ['POST', '', { summary: 'a', source: 'mobile' }, 400, 'Invalid source: mobile'],
  ['POST', '/unknown/built', {}, 404, 'Idea not found'],
  ['POST', '/unknown/built', undefined, 400, 'A JSON body is required'],
  ['PATCH', '/unknown', { summary: 'a' }, 404, 'Idea not found'],
  ['GET', '?status=done', undefined, 400, 'Invalid status: done'],
])('%s /ideas%s with %j is refused', async (method, path, content, status, error) => {
  const call = api[method.toLowerCase() as 'get' | 'post' | 'patch'];
  expect(await call(`/ideas${path}`, content)).toEqual({ status, body: { error } });
  expect(changes).toEqual([]);
});
