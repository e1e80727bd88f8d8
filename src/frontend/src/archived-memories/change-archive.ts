import { type ArchiveChange, MAX_ARCHIVE_IDS } from '../../../shared/archived-memories.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers } from '../lib/use-answer.js';

export const ARCHIVE_PATH = '/api/archived-memories';

/** Gives the memories that the server has worked on, in as many requests as it takes. */
async function send(
  action: 'restore' | 'delete',
  ids: readonly string[],
): Promise<{ done: string[]; count: number }> {
  const done: string[] = [];
  let count = 0;
  try {
    while (done.length < ids.length) {
      const batch = ids.slice(done.length, done.length + MAX_ARCHIVE_IDS);
      const answer = await sendJson<ArchiveChange>('POST', `${ARCHIVE_PATH}/${action}`, { ids: batch });
      count += answer.restored ?? answer.deleted ?? 0;
      done.push(...batch);
    }
  } catch (error) {
    const name = action === 'restore' ? 'Restore' : 'Delete';
    const soFar = done.length > 0 ? ` after ${count} of ${ids.length}` : '';
    showToast(`${name} failed${soFar}: ${errorMessage(error)}`, 6000, 'error');
  }
  // Also the figures of the Dream Cycle.
  await reloadAnswers(ARCHIVE_PATH, '/api/jobs/dream/stats');
  return { done, count };
}

export async function restoreMemories(ids: readonly string[]): Promise<void> {
  const { done, count } = await send('restore', ids);
  if (done.length === ids.length) showToast(`Restored ${countMemories(count)}`, 3000, 'success');
}

/** The same for what a review has found; gives those that are not in the archive any more. */
export async function restoreFound(ids: readonly string[]): Promise<string[]> {
  const { done, count } = await send('restore', ids);
  if (done.length === ids.length) showToast(`Restored ${count} from scan results`, 3000, 'success');
  return done;
}

export async function deleteMemories(ids: readonly string[]): Promise<void> {
  const { done, count } = await send('delete', ids);
  if (done.length === ids.length) showToast(`Permanently deleted ${countMemories(count)}`, 3000, 'success');
}

export function countMemories(count: number): string {
  return `${count} ${count === 1 ? 'memory' : 'memories'}`;
}
