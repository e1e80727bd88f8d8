/*
 * Answers with the keystones the user looks through: the list of proposals and approved ones, and
 * those that have gone stale. The list route first takes over older keystones, then reads the
 * index, so that they show in the same answer. Neither route changes the index by itself.
 */
import { Router } from 'express';
import type { DeniedRevision, KeystoneList } from '#shared/memory/keystones.js';
import { DAY_MS } from '#shared/values/durations.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';
import { importAggregate } from '../../utils/knowledge/keystones/import-aggregate.js';
import type { KeystoneLists } from '../../utils/knowledge/keystones/keystone.js';
import {
  getScopedLists,
  hydrateDefaults,
  readIndex,
} from '../../utils/knowledge/keystones/keystone-index.js';
import type { KeystoneRoutesContext } from './keystone-requests.js';

export function createKeystoneListRoutes({ getKeystoneBaseDir, debugLog }: KeystoneRoutesContext) {
  const router = Router();

  router.get('/keystone2/list', async (req, res) => {
    const baseDir = getKeystoneBaseDir();
    // The keystones of older versions can wait; those of this one should be seen.
    await importAggregate(baseDir).catch(() => debugLog('[keystones] older ones not taken over'));
    const index = await readIndex(baseDir);
    const { scope, projectId } = req.query;
    const { pending, approved } = getScopedLists(index, textOf(scope) || 'global', textOf(projectId));
    const { isShared } = await readPrivacyMarks(baseDir);
    // Only approved keystones get the mark isKept, and only where the privacy marks do not let
    // them be shared. The copy keeps the mark out of the index data.
    res.json({
      pending,
      approved: approved.map((keystone) => (isShared(keystone) ? keystone : { ...keystone, isKept: true })),
      deniedRevisions: listDeniedRevisions(index),
    } satisfies KeystoneList);
  });

  router.get('/keystone2/stale', async (_req, res) => {
    const { approved = [] } = await readIndex(getKeystoneBaseDir());
    // The status is read after the defaults are filled in, and over the whole approved list,
    // whatever the scope.
    const keystones = approved.map(hydrateDefaults);
    const stale = keystones
      .filter(({ status }) => status === 'stale')
      .map((keystone) => ({ ...keystone, staleDays: daysSince(keystone.lastConfirmedAt) }));
    const supersededCount = keystones.filter(({ status }) => status === 'superseded').length;
    res.json({ stale, count: stale.length, supersededCount });
  });

  return router;
}

/**
 * Only a denied proposal that was to replace another keystone is listed; other deletions are
 * passed over. A deletion without a time gets null.
 */
function listDeniedRevisions({ deleted = [] }: KeystoneLists): DeniedRevision[] {
  return deleted.flatMap(({ deletedReason, supersedes, deletedAt }) =>
    deletedReason === 'denied' && supersedes ? [{ supersedes, deletedAt: deletedAt ?? null }] : [],
  );
}

/**
 * Whole days, rounded down: 36 hours ago gives 1.
 */
function daysSince(time: string): number {
  return Math.floor((Date.now() - Date.parse(time)) / DAY_MS);
}
