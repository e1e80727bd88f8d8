import { REASON_PREFIX } from '#desktop/memory/restore-archived.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { ARCHIVED_TAG } from '#store/records/memory-entry.js';
import type { DreamRun } from '../dream-run.js';

export type Tagger = Pick<MemoryManager, 'addTagsBatch' | 'getMemories'>;

/** The tags of an archived memory. In one change, so that none is ever archived without a reason. */
export function archiveTags(id: string, reason: string) {
  return [ARCHIVED_TAG, REASON_PREFIX + reason].map((tag) => ({ id, tag }));
}

/**
 * Answers which memories bear their tags now, in a dry run which ones would: only these may be counted. The others come up
 * again the next night.
 */
export async function tagOrWarn(
  { log, options, noteFailure }: DreamRun,
  memoryManager: Tagger,
  changes: { id: string; tag: string }[],
): Promise<ReadonlySet<string>> {
  const ids = new Set(changes.map(({ id }) => id));
  if (options.isDryRun || changes.length === 0) return ids;
  try {
    await memoryManager.addTagsBatch(changes);
    return ids;
  } catch (error) {
    noteFailure(error);
    const tagged = await findTagged(memoryManager, changes);
    log(`Warning: failed to tag ${ids.size - tagged.size} memories: ${errorMessage(error)}`);
    return tagged;
  }
}

/** After a failure: memories lie in many files, and a disk that is nearly full still takes the small ones. */
export async function findTagged(
  memoryManager: Pick<MemoryManager, 'getMemories'>,
  changes: { id: string; tag: string }[],
): Promise<ReadonlySet<string>> {
  const tags = new Map((await memoryManager.getMemories()).map((entry) => [entry.id, entry.tags]));
  const tagged = new Set(changes.map(({ id }) => id));
  for (const { id, tag } of changes) if (!tags.get(id)?.includes(tag)) tagged.delete(id);
  return tagged;
}
