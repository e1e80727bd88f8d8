import { Router } from 'express';
import type { ProfileHistory } from '#shared/profile/profile.js';
import { isSnapshotId } from '../../utils/profile/profile-store/profile-history.js';
import type { ProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** Earlier versions of the profile, to look at and to return to. They hold what the user has taken out of it. */
export function createProfileSnapshotRoutes(profileStore: ProfileStore) {
  const router = Router();
  router.use('/profile/history', forUserOnly);

  router.get('/profile/history', async (_req, res) => {
    res.json({ snapshots: await profileStore.listSnapshots() } satisfies ProfileHistory);
  });

  router.get('/profile/history/:id', async (req, res) => {
    const text = await profileStore.readSnapshot(requireSnapshotId(req.params.id));
    if (text === null) throw new Refusal(404, 'Snapshot not found');
    res.type('json').send(text);
  });

  router.post('/profile/history/:id/restore', async (req, res) => {
    const id = requireSnapshotId(req.params.id);
    if (!(await profileStore.restoreSnapshot(id))) throw new Refusal(404, 'Snapshot not found');
    res.json({ success: true, restored: id });
  });

  return router;
}

function requireSnapshotId(id: string): string {
  if (!isSnapshotId(id)) throw new Refusal(400, 'Invalid snapshot id');
  return id;
}
