import { getJson, sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { confirm } from '#lib/window/confirm.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import {
  type ArchiveChange,
  type ArchivedMemory,
  MAX_ARCHIVE_IDS,
} from '#shared/memory/archived-memories.js';
import type { PurgeSettings, RestoreCandidate } from '#shared/memory/dream-cycle.js';

export const ARCHIVE_PATH = '/api/archived-memories';

type SendOptions = {
  /** Is told of those that are done with, also where a later request fails. */
  onDone?: (ids: readonly string[]) => void;
  /** Why they are archived; without one, the user has deleted them. */
  reason?: string;
  /** Deletes memories that are in use. Without it, those that have come back from the archive meanwhile are kept. */
  isInUse?: boolean;
};

/** Gives how many memories the server has worked on, in as many requests as it takes. */
async function send(
  action: 'archive' | 'restore' | 'delete',
  ids: readonly string[],
  { onDone, reason, isInUse = false }: SendOptions = {},
): Promise<number> {
  let count = 0;
  try {
    for (let start = 0; start < ids.length; start += MAX_ARCHIVE_IDS) {
      const batch = ids.slice(start, start + MAX_ARCHIVE_IDS);
      const body = action === 'delete' ? { ids: batch, onlyArchived: !isInUse } : { ids: batch, reason };
      const request = sendJson<ArchiveChange>('POST', `${ARCHIVE_PATH}/${action}`, body);
      const answer = await (start > 0 ? request.catch(failWith(`after ${count} of ${ids.length}`)) : request);
      count += answer.archived ?? answer.restored ?? answer.deleted ?? 0;
      onDone?.(batch);
    }
    return count;
  } finally {
    // Also the figures of the Dream Cycle.
    await reloadAnswers(ARCHIVE_PATH, '/api/jobs/dream/stats');
  }
}

export const moveToArchive = (ids: readonly string[]) => send('archive', ids);
export const bringBack = (ids: readonly string[]) => send('restore', ids);

/**
 * Takes them out of everything that remembers. They can be brought back, at once or from the archive. `subject` is what they
 * are together, such as "The memo"; `onReturn` is for what does not load them anew by itself.
 */
export async function archiveMemories(
  ids: readonly string[],
  subject: string,
  onReturn?: () => void,
): Promise<void> {
  await send('archive', ids);
  const message = `${subject} lies in the archive now. ${await tellEnd()}`;
  const bringBack = async () => {
    await send('restore', ids);
    onReturn?.();
  };
  offerUndo(message, bringBack, { failure: 'It could not be brought back' });
}

/** The user decides whether anything is ever deleted by itself. */
async function tellEnd(): Promise<string> {
  const purge = await getJson<PurgeSettings>('/api/settings/archived-purge').catch(() => null);
  return purge?.enabled
    ? `After ${countOf(purge.retentionDays, 'day')}, it is deleted for good.`
    : 'It stays there until you delete it for good.';
}

/**
 * Deletes at once what would lie in the archive else, once the user has agreed, and by `deleteRest` what holds it beside the
 * memory. Gives whether it is gone.
 */
export async function deleteForGood(
  ids: readonly string[],
  subject: string,
  deleteRest: () => Promise<unknown>,
): Promise<boolean> {
  const isGone = await confirm({
    title: 'Delete it for good?',
    message: `${subject} cannot be brought back then. It goes from your memory and from every canvas. Backups that were made before still hold it.`,
    confirmLabel: 'Delete for good',
    isDestructive: true,
    async work() {
      await send('delete', ids, { isInUse: true });
      await deleteRest();
    },
  });
  if (isGone) showToast(`${subject} is deleted for good.`, 3000, 'success');
  return isGone;
}

/** Those that were `shown` can go back to where they lay, with the reason why. */
export async function restoreMemories(
  ids: readonly string[],
  shown: readonly Pick<ArchivedMemory, 'id' | 'reason'>[],
): Promise<void> {
  const message = `Restored ${countMemories(await send('restore', ids))}`;
  const restored = shown.filter(({ id }) => ids.includes(id));
  if (restored.length < ids.length) return showToast(message, 3000, 'success');
  offerReturn(message, restored);
}

/** Restores what a review has found, and which it lists until then. */
export async function restoreFound(
  found: readonly RestoreCandidate[],
  { onDone, onReturn }: { onDone: (ids: readonly string[]) => void; onReturn: () => void },
): Promise<void> {
  const ids = found.map(({ id }) => id);
  const message = `Restored ${await send('restore', ids, { onDone })} from scan results`;
  const memories = found.map(({ id, oldReason }) => ({ id, reason: oldReason }));
  offerReturn(message, memories, onReturn);
}

function offerReturn(
  message: string,
  restored: readonly Pick<ArchivedMemory, 'id' | 'reason'>[],
  onReturn?: () => void,
): void {
  const putBack = async () => {
    for (const reason of new Set(restored.map((memory) => memory.reason))) {
      const alike = restored.filter((memory) => memory.reason === reason);
      await send(
        'archive',
        alike.map(({ id }) => id),
        { reason },
      );
    }
    onReturn?.();
  };
  offerUndo(message, putBack, { type: 'success', failure: 'It did not go back to the archive' });
}

export async function deleteMemories(ids: readonly string[]): Promise<void> {
  showToast(`Permanently deleted ${countMemories(await send('delete', ids))}`, 3000, 'success');
}

export function countMemories(count: number): string {
  return `${count.toLocaleString()} ${count === 1 ? 'memory' : 'memories'}`;
}
