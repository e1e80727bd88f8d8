import { REASON_PREFIX } from '#desktop/memory/restore-archived.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { ARCHIVED_TAG } from '#store/records/memory-entry.js';
import type { DreamRun } from '../dream-run.js';

export type Tagger = Pick<MemoryManager, 'addTagsBatch'>;

/** The tags of an archived memory. In one change, so that none is ever archived without a reason. */
export function archiveTags(id: string, reason: string) {
  return [ARCHIVED_TAG, REASON_PREFIX + reason].map((tag) => ({ id, tag }));
}

/** A memory that could not be tagged comes up again the next night. */
export async function tagOrWarn(
  { log, options }: DreamRun,
  memoryManager: Tagger,
  changes: { id: string; tag: string }[],
): Promise<void> {
  if (options.isDryRun || changes.length === 0) return;
  try {
    await memoryManager.addTagsBatch(changes);
  } catch (error) {
    const count = new Set(changes.map(({ id }) => id)).size;
    log(`Warning: failed to tag ${count} memories: ${errorMessage(error)}`);
  }
}
