/*
 * Restores an archived version of the profile and offers to take that back. The offer leads to
 * returnToNewest, which looks up the newest archived entry and passes it to returnToVersion, so
 * taking back is itself a restore and brings the same offer again.
 */
import { getJson, sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { reloadProfile } from '#lib/settings/stored-profile.js';
import { confirm } from '#lib/window/confirm.js';
import type { ProfileHistory } from '#shared/profile/profile.js';
import { offerTakeBack } from '../show-notice.js';

export function confirmReturn(): Promise<boolean> {
  return confirm({
    title: 'Restore the profile to this snapshot?',
    message:
      'Your current profile will be archived first — nothing is lost. You can undo by restoring the newest archived entry.',
    confirmLabel: 'Restore',
  });
}

/** Makes an earlier version the profile. The one that it replaces becomes the newest of the earlier ones. */
export function returnToVersion(id: string): Promise<boolean> {
  return attempt('Restore failed', async () => {
    await sendJson('POST', `${addressOfVersion(id)}/restore`);
    await reloadProfile();
    offerTakeBack('Profile restored from snapshot.', returnToNewest);
  });
}

/** Takes back what has just replaced the profile. */
export function returnToNewest(): Promise<boolean> {
  return attempt('It was not taken back', async () => {
    // Without no-store the browser might answer with a history from before the restore, whose
    // first entry is not the profile that was just replaced.
    const { snapshots } = await getJson<ProfileHistory>('/api/profile/history', { cache: 'no-store' });
    // With an empty history nothing is restored.
    if (snapshots[0]) await returnToVersion(snapshots[0].id);
  });
}

/**
 * Serves as the query key of the version's contents too, not only as an address. The encoding
 * keeps an id with a slash within one part of the path.
 */
export function addressOfVersion(id: string): string {
  return `/api/profile/history/${encodeURIComponent(id)}`;
}
