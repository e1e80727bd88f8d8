import { useState } from 'react';
import type { ProfileHistory } from '../../../../shared/profile.js';
import { explainSilence, readRefusal, sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { reloadProfile } from '../../lib/stored-profile.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { EmptyState, ErrorState, LoadingState } from '../../lib/ui/states.js';
import { useAnswer } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { showNotice, tellInNotice } from '../show-notice.js';
import { SnapshotRow } from './snapshot-row.js';

/** The last profiles that were replaced, to look at and to return to. */
export function ProfileHistoryPanel() {
  const { data, error, isLoading, reload } = useAnswer<ProfileHistory>('/api/profile/history');
  const [shown, setShown] = useState<{ id: string; text: string } | null>(null);
  const { attempt, isRunning } = useAttempts(tellInNotice);

  const view = async (id: string) => {
    const response = await fetch(addressOf(id)).catch(explainSilence);
    if (!response.ok) throw await readRefusal(response);
    setShown({ id, text: await response.text() });
  };
  const restore = async (id: string) => {
    const isWanted = await confirm({
      title: 'Restore the profile to this snapshot?',
      message:
        'Your current profile will be archived first — nothing is lost. You can undo by restoring the newest archived entry.',
      confirmLabel: 'Restore',
    });
    if (!isWanted) return;
    const work = async () => {
      await sendJson('POST', `${addressOf(id)}/restore`);
      showNotice('Profile restored from snapshot.');
      await reloadProfile();
    };
    await attempt('Restore failed', work, id);
  };

  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-soft">
        The last 3 canonical profile snapshots are archived automatically on each save — useful for comparing
        models side-by-side or rolling back an unwanted change.{' '}
        <b>Archived profiles don't affect active context injection.</b>
      </p>
      {isLoading && <LoadingState label="Loading history…" />}
      {error && <ErrorState message={`Load failed: ${error}`} onRetry={() => void reload()} />}
      {!error && data?.snapshots.length === 0 && (
        <EmptyState title="No snapshots yet. Snapshots are created automatically each time you save your profile." />
      )}
      {!error && data && data.snapshots.length > 0 && (
        <ul className="flex flex-col gap-2">
          {data.snapshots.map((snapshot, index) => (
            <SnapshotRow
              key={snapshot.id}
              snapshot={snapshot}
              isNewest={index === 0}
              isBusy={isRunning(snapshot.id)}
              onView={() => void attempt('View failed', () => view(snapshot.id), snapshot.id)}
              onRestore={() => void restore(snapshot.id)}
            />
          ))}
        </ul>
      )}
      {shown && (
        <Dialog isOpen width="large" title={`Snapshot: ${shown.id}`} onClose={() => setShown(null)}>
          <pre className="whitespace-pre-wrap break-words pb-5 font-mono text-ink-soft text-xs">
            {shown.text}
          </pre>
        </Dialog>
      )}
    </div>
  );
}

function addressOf(id: string): string {
  return `/api/profile/history/${encodeURIComponent(id)}`;
}
