import { Router } from 'express';
import {
  migrateToGlobalOnly,
  readIndex,
  updateIndex,
} from '../../utils/knowledge/keystones/keystone-index.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createApprovedKeystoneRoutes } from './approved-keystones.js';
import { createKeystoneListRoutes } from './keystone-list.js';
import { createKeystoneMemoryRoutes } from './keystone-memories.js';
import type { KeystoneRoutesContext } from './keystone-requests.js';
import { createProposalRoutes } from './proposals.js';

export function createKeystoneRoutes(context: KeystoneRoutesContext) {
  const router = Router().use(createKeystoneMemoryRoutes(context));
  if (!context.keystoneIndexUtils) {
    return router.use('/keystone2', () => {
      throw new Refusal(500, 'keystone-index not available');
    });
  }
  makeGlobal(context).catch(() => context.debugLog('[keystones] those of projects were not made global'));
  return router.use(
    createKeystoneListRoutes(context),
    createProposalRoutes(context),
    createApprovedKeystoneRoutes(context),
  );
}

async function makeGlobal({ getKeystoneBaseDir, debugLog }: KeystoneRoutesContext): Promise<void> {
  const baseDir = getKeystoneBaseDir();
  const { removed, cleaned } = migrateToGlobalOnly(await readIndex(baseDir));
  if (removed + cleaned === 0) return;
  await updateIndex(baseDir, migrateToGlobalOnly);
  debugLog(`[keystones] made global: ${cleaned}, removed: ${removed}`);
}
