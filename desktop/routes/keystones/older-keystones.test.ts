/*
 * Opens a store that holds nothing but a `Keystone/keystone_memories.json` file, builds the
 * proposer and the routes over it, and expects its entry to be approved in the index of the same
 * folder. No request is sent and nothing is proposed.
 */
import { expect, test, vi } from 'vitest';
import { createTestStore } from '#store/test-store.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createKeystoneProposer } from '../../utils/knowledge/keystones/propose-keystone.js';
import { createKeystoneRoutes } from './index.js';

const stores = createTestStore();

test('keystones of older versions are there before a model proposes the first new one', async () => {
  const { memory: memoryManager, basePath } = await stores.open({
    'Keystone/keystone_memories.json': JSON.stringify({ approved: [{ content: 'Allergic to nuts' }] }),
  });
  const services = { memoryManager, getKeystoneBaseDir: () => basePath };
  const proposeKeystone = createKeystoneProposer(services);
  createKeystoneRoutes({
    ...services,
    keystoneIndexUtils,
    proposeKeystone,
    recordChange() {},
    debugLog() {},
  });
  const readIndex = () => keystoneIndexUtils.readIndex(basePath);
  // Nothing after `open` hands back a promise to wait for here, so the index is read until the
  // entry shows.
  await vi.waitFor(async () =>
    expect((await readIndex()).approved).toMatchObject([{ content: 'Allergic to nuts' }]),
  );
});
