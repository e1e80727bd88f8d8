/*
 * Tests the change routes against a real registry whose time is moved by hand. The registry is
 * shared and never emptied, so changes pile up from test to test. The first test counts the whole
 * history and therefore has to run before the others; later ones ask from a given moment or look
 * at the end of what is kept.
 */
import { beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../server/test-server.js';
import { createChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import { createChangeRegistryRoutes } from './change-registry.js';

const clock = createTestClock();
const changeRegistry = createChangeRegistry({ clock });
const { recordChange } = changeRegistry;
const projects = [{ id: 'p1', name: 'Surgery', isPrivate: true }];
const api = await startTestServer(
  createChangeRegistryRoutes({
    changeRegistry,
    debugLog: () => {},
    activeProfileId: 'ada',
    notebookManager: { listDomains: async () => [{ name: 'Diary', isPrivate: true }] } as never,
    projectIndexUtils: { loadProjectsIndex: async () => ({ projects }) } as never,
  }),
);

/** What is new since the time, by its details. */
async function listSince(ts: string, categories = '') {
  // An empty time asks for the whole history, and empty categories for all of them.
  const parameters = new URLSearchParams({ ts, categories });
  const { changes, summary, since } = (await api.get(`/changes/since?${parameters}`)).body;
  return {
    details: changes.map(({ detail }: { detail: string }) => detail),
    categories: Object.keys(summary),
    since,
  };
}

// Sets the changes of one test apart in time from those of the test before.
beforeEach(() => clock.advance(1000));

test('an agent that comes back learns only what is new to it', async () => {
  recordChange('projects', 'Created: Kite');
  // The same moment as the change just recorded. Only later changes are listed, so "Created: Kite"
  // must stay out, and the step of one millisecond lets the next ones in.
  const lastVisit = new Date(clock.now()).toISOString();
  await clock.advance(1);
  recordChange('todos', 'Added: Buy string');
  await api.post('/changes/notify', { category: 'notebook', detail: '' });

  // The empty detail sent above comes back as null.
  expect(await listSince(lastVisit)).toEqual({
    details: ['Added: Buy string', null],
    categories: ['todos', 'notebook'],
    since: lastVisit,
  });
  expect((await listSince(lastVisit, 'Todos, notebook')).categories).toEqual(['notebook']);
  // Text that is no date lists nothing, instead of everything as an empty time does, and is handed
  // back as it came.
  expect(await listSince('yesterday')).toEqual({ details: [], categories: [], since: 'yesterday' });
  expect((await listSince('')).details).toHaveLength(3);
});

test('a program outside hears no title of what the user keeps from it', async () => {
  // One millisecond back, because a change made at the very moment asked about is left out.
  const since = new Date(clock.now() - 1).toISOString();
  recordChange('notebook', 'Created: Diary/My night');
  recordChange('projects', 'Updated: Surgery');
  recordChange('daily-insight', 'Revealed echo: You fear the scan');
  const headers = { 'x-kestrelbay-actor': 'llm-agent' };
  for (const path of [`/changes/since?ts=${since}`, '/changes/summary']) {
    const answer = await (await api.request(path, { headers })).text();
    expect(answer).toContain('notebook');
    expect(answer).not.toMatch(/Diary|Surgery|scan/);
  }
  expect((await listSince(since)).details[0]).toBe('Created: Diary/My night');
});

test('the history keeps the last hundred changes, and the totals count all', async () => {
  // On a plain object, assigning to this key would set the prototype and add no entry, so the name
  // shows that the summary can hold any category.
  for (let number = 1; number <= 150; number++) recordChange('__proto__', `Change ${number}`);
  const { categories, totalChanges } = (await api.get('/changes/summary')).body;
  expect(totalChanges).toBe(100);
  expect(Object.entries(categories).at(-1)).toEqual([
    '__proto__',
    { lastModified: new Date(clock.now()).toISOString(), count: 150, lastDetail: 'Change 150' },
  ]);
  // Of 150 changes the last 100 are kept, so the first 50 are gone and the oldest is number 51.
  expect((await listSince('')).details[0]).toBe('Change 51');
});

test('a change without a category is refused', async () => {
  const refusal = { status: 400, body: { error: 'category required' } };
  expect(await api.post('/changes/notify', { detail: 'Something' })).toEqual(refusal);
});
