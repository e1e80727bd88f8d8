/*
 * Checks that the audience set by runAs follows a task through its awaits, and that the filter
 * from readAudienceFilter opens or closes records according to the project index on disk. The last
 * two tests share one temporary profile and each writes projects_index.json there before reading a
 * filter, so they rely on running one after the other. The index lies beside the memories folder,
 * and readAudienceFilter is given only that folder.
 */
import { EventEmitter, once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { systemClock } from '#base/clock/clock.js';
import { getAudience, isOutside, readAudienceFilter, runAs } from './audience.js';
import { listMarks, type MarkedRecord } from './marked-record.js';

const profileDir = await mkdtemp(join(tmpdir(), 'audience-'));
afterAll(() => rm(profileDir, { recursive: true }));
const memoryRoot = join(profileDir, 'memories');

test('a task keeps its audience however long it waits, and what it leaves behind works for the user', async () => {
  const events = new EventEmitter();
  const seen = runAs('outside', async () => {
    // The task runs synchronously up to here, so the listener is in place before the emit below;
    // an earlier emit would be missed and the test would hang.
    await once(events, 'ready');
    const later = new Promise((resolve) => systemClock.after(0, () => resolve(getAudience())));
    return [getAudience(), await later, runAs('user', getAudience), getAudience()];
  });
  events.emit('ready');
  expect(isOutside()).toBe(false);
  expect(await seen).toEqual(['outside', 'user', 'user', 'outside']);
});

test('after a loss of the index, only what stood on its canvases stays closed to programs outside', async () => {
  const graphs = join(memoryRoot, 'flow', 'graphs');
  await mkdir(graphs, { recursive: true });
  for (const id of ['old', 'new']) await writeFile(join(graphs, `${id}.json`), '{}');
  // No project claims "old" although its graph file exists, so it stays closed; "new" is claimed,
  // and the third record's graphId has no file, so both are told.
  const projects = [{ id: 'p', primaryGraphId: 'new' }];
  await writeFile(
    join(profileDir, 'projects_index.json'),
    JSON.stringify({ projects, followsLostIndex: true }),
  );
  const isTold = (await runAs('outside', () => readAudienceFilter(memoryRoot)))!;
  const records = ['old', 'new', 'chat with Lumora'].map((graphId) => ({ graphId, projectId: 'global' }));
  expect(records.map(isTold)).toEqual([false, true, true]);
  expect(isTold({ projectId: 'unknown' })).toBe(false);
});

test('what is made from private things is as private, until these are shared', async () => {
  // Fetches a new filter on each call, so that a rewritten index counts.
  const isTold = async (record: MarkedRecord) =>
    (await runAs('outside', () => readAudienceFilter(memoryRoot)))!(record);
  const write = (isPrivate: boolean) =>
    writeFile(
      join(profileDir, 'projects_index.json'),
      JSON.stringify({ projects: [{ id: 'p', isPrivate }] }),
    );
  const talk = { type: 'chat', content: 'a', tags: ['speaker:user', 'project:p'] };
  const madeFrom = listMarks([talk, { sensitivity: 'low' }]);
  const event = { type: 'timeline_event', content: 'b', data: { madeFrom } };
  expect(madeFrom).toEqual(['project:p']);
  await write(true);
  expect([await isTold(talk), await isTold(event), await isTold({ type: 'chat' })]).toEqual([
    false,
    false,
    true,
  ]);
  await write(false);
  expect([await isTold(talk), await isTold(event)]).toEqual([true, true]);
  expect(await readAudienceFilter(memoryRoot)).toBeUndefined();
  // The HIGH mark closes this record by itself, even while project p is shared.
  expect(await isTold({ madeFrom: listMarks([{ sensitivity: 'HIGH' }]) })).toBe(false);
});
