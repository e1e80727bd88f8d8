/*
 * Checks through HTTP how partnerships are added, removed and refused. One server and one set of
 * profile folders serve the whole file, so each step in the first test builds on the list that the
 * step before it left.
 */
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { startProfileServer } from './profile-test-server.js';

const { api, keystoneDir } = await startProfileServer();
// Both sides of a partnership must be found as profiles, so each id used below gets a folder under
// `users`.
for (const id of ['desk', 'aide', 'scout']) {
  await mkdir(join(dirname(keystoneDir), 'users', id), { recursive: true });
}
// This folder exists, but beside `users`: '../elsewhere' must be refused for lying outside the
// profiles, not for being absent.
await mkdir(join(dirname(keystoneDir), 'elsewhere'));

const change = (action: string, partnership?: object) => api.post('/partnerships', { action, partnership });
const listIds = async () =>
  (await api.get('/partnerships')).body.partnerships.map(({ id }: { id: string }) => id);

test('a person and an agent are linked and parted', async () => {
  expect((await change('add', { human: 'desk', agent: 'aide' })).body).toEqual({
    success: true,
    partnerships: [
      {
        id: 'desk-aide',
        name: 'desk + aide',
        human: 'desk',
        agent: 'aide',
        shared: { keystones: true, decisions: true, notebook: true },
        createdAt: expect.any(String),
      },
    ],
  });
  await change('add', { id: 'own', human: 'desk', agent: 'scout' });
  // Reuses the id of the first entry for another pair. The old entry gives way and the new one
  // goes to the end, behind 'own'.
  await change('add', { id: 'desk-aide', human: 'scout', agent: 'aide' });
  expect(await listIds()).toEqual(['own', 'desk-aide']);
  // 'own' links exactly this pair, yet removal by pair leaves it alone because it bears an id of
  // its own.
  await change('remove', { human: 'desk', agent: 'scout' });
  expect(await listIds()).toEqual(['own', 'desk-aide']);
  await change('remove', { id: 'own' });
  await change('remove', { id: 'unknown' });
  expect(await listIds()).toEqual(['desk-aide']);
});

test.each([
  ['add', undefined, 'action and partnership required'],
  ['add', { human: 'desk' }, 'human and agent profile IDs required'],
  ['add', { human: 'nobody', agent: 'aide' }, "Human profile 'nobody' not found"],
  ['add', { human: 'desk', agent: '../elsewhere' }, "Agent profile '../elsewhere' not found"],
  ['rename', {}, 'Unknown action: rename'],
])('%s of %j is refused', async (action, partnership, error) => {
  expect(await change(action, partnership)).toEqual({ status: 400, body: { error } });
});
