import { setTimeout as delay } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { ChangedAnswers } from '#shared/application/window-topics.js';
import { startTestServer } from '../../server/test-server.js';

/** By then windows have heard of a change, and hear of the next one at once. */
const PAUSE_MS = 1200;

/** What screens show. How much room all data take is left out: a single record is not worth measuring them anew. */
const SHOWN = [
  '/api/active-profile',
  '/api/archived-memories',
  '/api/content/pieces',
  '/api/converter/sources',
  '/api/custom-nodes/list',
  '/api/daily-insight/today',
  '/api/daily-insights/history',
  '/api/decisions/list',
  '/api/distillation/topics',
  '/api/health/models',
  '/api/health/providers',
  '/api/idea-miner/proposals',
  '/api/ideas/stats',
  '/api/interests',
  '/api/jobs',
  '/api/jobs/consolidation/pending',
  '/api/jobs/dream/stats',
  '/api/journal/list',
  '/api/keystone2/list?scope=global',
  '/api/list-memos',
  '/api/lumora-global/conversations',
  '/api/lumora/identity/stats',
  '/api/lumora/keystones',
  '/api/media/library',
  '/api/memory-info',
  '/api/memory-sources',
  '/api/model-info',
  '/api/news/digests',
  '/api/notebook/tree?profileId=tester',
  '/api/notifications',
  '/api/past-conversations',
  '/api/projects/categories',
  '/api/projects/glances',
  '/api/projects/list',
  '/api/scheduled-tasks',
  '/api/scratchpad/list',
  '/api/settings',
  '/api/templates/list',
  '/api/timeline/events',
  '/api/timeline/proposals',
  '/api/todos',
  '/api/twitter-trends/status',
  '/api/user-profile',
];

const api = await startTestServer();
// The start has news, too.
await delay(PAUSE_MS);
const event = { content: 'Moved to the coast', eventDate: '1999-05-04', eventPrecision: 'day' };
const lines = [{ role: 'user', content: 'I have always loved wooden boats, and the sea' }];

test.each<[string, string, object]>([
  ['a to-do', '/todos', { text: 'Buy rope' }],
  ['an idea', '/ideas', { summary: 'A raft' }],
  ['a proposed keystone', '/keystone2/propose', { content: 'Loves tea', category: 'rule' }],
  ['an event', '/timeline/events', event],
  ['what is said on a canvas', '/transcripts/append', { graphId: 'trip', lines }],
  ['a note of an agent', '/scratchpad/write', { key: 'tide', content: 'low' }],
  ['a decision', '/decisions/log', { topic: 'Wood', choice: 'Oak', rationale: 'It lasts' }],
  ['a project', '/projects/create', { projectName: 'Canoe' }],
  ['a name', '/user-profile', { name: 'Anna', profession: 'Sailor' }],
  ['a key', '/health/save-key', { provider: 'anthropic', key: 'sk-ant-1' }],
])('windows ask again for all that %s has changed', async (_, path, body) => {
  const before = await readShown();
  const told: ChangedAnswers[] = [];
  const stop = api.host.shell.windowTopics.follow('changed-answers', (changes) => {
    told.push(changes as ChangedAnswers);
  });
  expect(await api.post(path, body)).toMatchObject({ status: expect.toSatisfy((status) => status < 300) });
  await delay(PAUSE_MS);
  const after = await readShown();

  const changed = SHOWN.filter((_, place) => before[place] !== after[place]);
  const isAsked = (address: string) =>
    told.some(
      ({ beginnings, unchanged }) =>
        beginnings.some((beginning) => address.startsWith(beginning)) &&
        !unchanged.some((beginning) => address.startsWith(beginning)),
    );
  expect(changed).not.toEqual([]);
  await vi.waitFor(() => expect(changed.filter((address) => !isAsked(address))).toEqual([]));
  stop();
});

function readShown(): Promise<string[]> {
  return Promise.all(SHOWN.map(async (path) => JSON.stringify((await api.get(path)).body)));
}
