import { type ArchiveChange, MAX_ARCHIVE_IDS } from '../../../shared/archived-memories.js';
import { sendJson } from '../lib/api.js';
import { failWith } from '../lib/explain-failure.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers } from '../lib/use-answer.js';

export const ARCHIVE_PATH = '/api/archived-memories';

/**
 * Gives how many memories the server has worked on, in as many requests as it takes. `onDone` is told of those that are not
 * in the archive any more, also where a later request fails.
 */
async function send(
  action: 'restore' | 'delete',
  ids: readonly string[],
  onDone: (ids: readonly string[]) => void = () => {},
): Promise<number> {
  let count = 0;
  try {
    for (let start = 0; start < ids.length; start += MAX_ARCHIVE_IDS) {
      const batch = ids.slice(start, start + MAX_ARCHIVE_IDS);
      const body = action === 'delete' ? { ids: batch, onlyArchived: true } : { ids: batch };
      const request = sendJson<ArchiveChange>('POST', `${ARCHIVE_PATH}/${action}`, body);
      const answer = await (start > 0 ? request.catch(failWith(`after ${count} of ${ids.length}`)) : request);
      count += answer.restored ?? answer.deleted ?? 0;
      onDone(batch);
    }
    return count;
  } finally {
    // Also the figures of the Dream Cycle.
    await reloadAnswers(ARCHIVE_PATH, '/api/jobs/dream/stats');
  }
}

export async function restoreMemories(ids: readonly string[]): Promise<void> {
  showToast(`Restored ${countMemories(await send('restore', ids))}`, 3000, 'success');
}

/** The same for what a review has found. */
export async function restoreFound(
  ids: readonly string[],
  onDone: (ids: readonly string[]) => void,
): Promise<void> {
  showToast(`Restored ${await send('restore', ids, onDone)} from scan results`, 3000, 'success');
}

export async function deleteMemories(ids: readonly string[]): Promise<void> {
  showToast(`Permanently deleted ${countMemories(await send('delete', ids))}`, 3000, 'success');
}

export function countMemories(count: number): string {
  return `${count.toLocaleString()} ${count === 1 ? 'memory' : 'memories'}`;
}
