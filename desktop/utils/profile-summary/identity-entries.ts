import { newestFirst, type StoredEntry } from '../../../src/backend/common/memory-entry.js';
import type { MemoryManager } from '../../../src/backend/common/memory-manager.js';

const TYPE = 'identity_profile';
const TAGS = ['identity', 'profile', 'user_context', 'searchable'];
const GENERATED_TAG = 'ai_generated';

/** The summary that memories are searched by, which may be younger than that of the profile; null when there is none. */
export async function findIdentitySummary(
  memoryManager: Pick<MemoryManager, 'getIdentitySummary'>,
  memories: StoredEntry[],
): Promise<string | null> {
  const current = await memoryManager.getIdentitySummary();
  return current || (newestFirst(memories.filter(({ type }) => type === TYPE))[0]?.content ?? null);
}

/** Stores a summary from the user in place of their last one. */
export function replaceUserSummary(memoryManager: MemoryManager, summary: string): Promise<void> {
  return replaceSummary(memoryManager, summary, { isGenerated: false });
}

/** Stores a summary by a model in place of the last one by a model, and as the current one. */
export async function replaceGeneratedSummary(memoryManager: MemoryManager, summary: string): Promise<void> {
  await memoryManager.updateIdentitySummary(summary);
  await replaceSummary(memoryManager, summary, { isGenerated: true });
}

export async function addSummary(memoryManager: MemoryManager, summary: string): Promise<void> {
  await memoryManager.updateIdentitySummary(summary);
}

/** The old ones go only when the new one is stored. */
async function replaceSummary(
  memoryManager: MemoryManager,
  summary: string,
  { isGenerated }: { isGenerated: boolean },
): Promise<void> {
  const added = await memoryManager.addMemory({
    type: TYPE,
    content: summary,
    tags: isGenerated ? [...TAGS, GENERATED_TAG] : TAGS,
    timestamp: new Date().toISOString(),
  });
  const replaced = (await memoryManager.getMemories()).filter(
    ({ id, type, tags = [] }) =>
      type === TYPE && id !== added.id && tags.includes(GENERATED_TAG) === isGenerated,
  );
  // The newest one counts, also beside others.
  await memoryManager.deleteEntriesBatch(replaced.map(({ id }) => id)).catch(() => {});
}
