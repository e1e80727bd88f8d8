import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import * as keystoneIndexUtils from '../utils/knowledge/keystones/keystone-index.js';
import { cleanupGhostKeystones } from './keystone-cleanup.js';

const stores = createTestStore();
const INDEX = 'Keystone/keystone_index.json';

const copies = [
  ['same', "Doesn't eat fish"],
  ['respaced', ' Doesn’t  eat\u200B\nfish'],
  ['pending', 'Sails on Sundays'],
  ['hashed', 'Old wording'],
  ['removed', 'Lives in Hull'],
  ['empty', ''],
].map(([id, content]) => ({ id, type: 'keystone', content, tags: ['keystone'] }));
const other = { id: 'memo', type: 'memo', content: 'Lives in Hull', tags: ['keystone'] };
const index = {
  approved: [
    { content: "Doesn't eat fish", status: 'superseded' },
    { hash: keystoneIndexUtils.hashText('Old wording'), content: 'New wording' },
  ],
  pending: [{ content: 'Sails on Sundays' }],
  deleted: [{ content: 'Lives in Hull' }],
};

async function openStore(indexText?: string, timestamp?: string) {
  const { memory, basePath } = await stores.open({
    'Keystone/global/keystone.jsonl': toLines(...copies.map((copy) => ({ ...copy, timestamp })), other),
    ...(indexText !== undefined && { [INDEX]: indexText }),
  });
  const context = { memoryManager: memory, keystoneIndexUtils, getKeystoneBaseDir: () => basePath };
  return { context, listIds: async () => (await memory.getMemories()).map(({ id }) => id) };
}

test('copies of keystones that no longer exist are removed', async () => {
  const { context, listIds } = await openStore(JSON.stringify(index));
  expect(await cleanupGhostKeystones(context, { dryRun: true })).toEqual({
    deleted: 0,
    ghostIds: ['removed', 'empty'],
    liveKeystones: 4,
  });
  expect(await listIds()).toHaveLength(7);
  expect(await cleanupGhostKeystones(context)).toEqual({ deleted: 2, liveKeystones: 4 });
  expect(await listIds()).toEqual(['same', 'respaced', 'pending', 'hashed', 'memo']);
  expect(await cleanupGhostKeystones(context)).toMatchObject({ deleted: 0 });
});

test.each([undefined, '', '{"approved": [{"content": "Doesn', '[]', '{"pending": []}'])(
  'with the index %j nothing is removed, neither before nor after the next keystone',
  async (text) => {
    const { context, listIds } = await openStore(text);
    await cleanupGhostKeystones(context);
    await keystoneIndexUtils.updateIndex(context.getKeystoneBaseDir(), (lists) => {
      keystoneIndexUtils.upsertPending(lists, { content: 'Sails on Sundays' });
    });
    await cleanupGhostKeystones(context);
    expect(await listIds()).toHaveLength(7);
  },
);

test('copies of the keystones that a damaged index has lost are spared, also once it is whole again', async () => {
  const timestamp = '2026-05-01T08:00:00.000Z';
  const text = JSON.stringify({ ...index, createdAt: '2026-01-01T00:00:00.000Z' }, null, 2);
  const cut = text.slice(0, text.indexOf('New wording'));
  const { context, listIds } = await openStore(cut, timestamp);
  for (const _start of [1, 2]) expect(await cleanupGhostKeystones(context)).toMatchObject({ deleted: 0 });
  expect(await listIds()).toHaveLength(7);
});

test('after a lost index, copies of newer keystones still go with them', async () => {
  const { context, listIds } = await openStore();
  await keystoneIndexUtils.updateIndex(context.getKeystoneBaseDir(), () => {});
  await context.memoryManager.addMemory({ type: 'keystone', content: 'Moved to Hull' });
  expect(await cleanupGhostKeystones(context)).toMatchObject({ deleted: 1 });
  expect(await listIds()).toHaveLength(7);
});

test('a keystone that is added while the memories are read keeps its copy', async () => {
  const { context, listIds } = await openStore(JSON.stringify({ approved: [], pending: [] }));
  const { memoryManager, getKeystoneBaseDir } = context;
  const slowStore = {
    deleteEntriesBatch: (ids: string[]) => memoryManager.deleteEntriesBatch(ids),
    async getMemories() {
      const memories = await memoryManager.getMemories();
      await writeFile(join(getKeystoneBaseDir(), INDEX), JSON.stringify(index));
      return memories;
    },
  };
  await cleanupGhostKeystones({ ...context, memoryManager: slowStore });
  expect(await listIds()).toContain('same');
});
