/*
 * Puts the keystone routes together and brings older keystones into the index in the background. A
 * POST to the index routes first passes the stage that holds back outside programs, then reaches
 * the list, proposal or approval routes. The memory routes stand before all this and work even
 * without the index.
 */
import { Router } from 'express';
import { recordOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { importAggregate } from '../../utils/knowledge/keystones/import-aggregate.js';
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
  // Not awaited, so the routes are ready at once; a failure is only logged and does not stop them
  // from being served.
  settleOlderKeystones(context).catch(() => context.debugLog('[keystones] older ones were not settled'));
  // The stage has to come first, since a route that has answered leaves nothing for it to hold
  // back.
  return router.use(
    createKnownKeystoneStage(context),
    createKeystoneListRoutes(context),
    createProposalRoutes(context),
    createApprovedKeystoneRoutes(context),
  );
}

/** Programs outside change only the keystones that they are told of, and decide on no proposal. */
function createKnownKeystoneStage({ getKeystoneBaseDir }: KeystoneRoutesContext) {
  return Router().post('/keystone2/:change', async ({ params, body }, _res, next) => {
    if (isOutside() && params.change !== 'propose') {
      const { approved = [] } = await readIndex(getKeystoneBaseDir());
      // Only approved keystones count, so the id of a proposal is unknown here and an outside
      // program can neither approve nor deny it.
      const isKnown = (key: unknown) => approved.some(({ id, hash }) => id === key || hash === key);
      const { id, hash, oldId, newId } = recordOf(body);
      // To supersede with { oldId: 'a', newId: 'b' }, both must be known; with newContent in place
      // of newId, only 'a' is checked. A body that names no keystone is refused as well.
      const keys = [id || hash || oldId, newId].filter(Boolean);
      if (keys.length === 0 || !keys.every(isKnown)) throw new Refusal(404, 'Keystone not found');
    }
    next();
  });
}

async function settleOlderKeystones({ getKeystoneBaseDir, debugLog }: KeystoneRoutesContext): Promise<void> {
  const baseDir = getKeystoneBaseDir();
  // Only an index without keystones takes them over, and a model may propose one before the user looks at the list.
  await importAggregate(baseDir);
  const { removed, cleaned } = migrateToGlobalOnly(await readIndex(baseDir));
  if (removed + cleaned === 0) return;
  // The first run only counted, to spare a write when nothing needs settling. The migration runs
  // again here on the index as it stands at the time of the update.
  await updateIndex(baseDir, migrateToGlobalOnly);
  debugLog(`[keystones] made global: ${cleaned}, removed: ${removed}`);
}
