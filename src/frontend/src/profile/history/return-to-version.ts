import { getJson, sendJson } from '#lib/api.js';
import { confirm } from '#lib/confirm.js';
import { reloadProfile } from '#lib/stored-profile.js';
import { TAKE_BACK_MS } from '#lib/toast.js';
import { attempt } from '#lib/use-attempts.js';
import type { ProfileHistory } from '#shared/profile.js';
import { showNotice } from '../show-notice.js';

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
    showNotice('Profile restored from snapshot.', TAKE_BACK_MS, () => void returnToNewest());
  });
}

/** Takes back what has just replaced the profile. */
export function returnToNewest(): Promise<boolean> {
  return attempt('It was not taken back', async () => {
    const { snapshots } = await getJson<ProfileHistory>('/api/profile/history', { cache: 'no-store' });
    if (snapshots[0]) await returnToVersion(snapshots[0].id);
  });
}

export function addressOfVersion(id: string): string {
  return `/api/profile/history/${encodeURIComponent(id)}`;
}
