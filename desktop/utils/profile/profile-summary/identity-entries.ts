import { filterInSlices } from '#base/processes/work-slices.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, newestFirst, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { PORTRAIT_TYPE as TYPE } from '#store/records/portraits.js';
import { archiveTags } from '../../jobs/dream-cycle/quality/archive-memories.js';

const TAGS = ['identity', 'profile', 'user_context', 'searchable'];
const GENERATED_TAG = 'ai_generated';
const LOCAL_TAG = 'local_model';

/** The summary that memories are searched by, which may be younger than that of the profile; null when there is none. */
export async function findIdentitySummary(
  memoryManager: Pick<MemoryManager, 'getIdentitySummary'>,
  memories: readonly StoredEntry[],
): Promise<string | null> {
  const current = await memoryManager.getIdentitySummary();
  if (current) return current;
  const [newest] = newestFirst(await filterInSlices(memories, isTold, { pauseMs: 0 }));
  return newest?.content ?? null;
}

/** Nobody is told of them any more, and the user finds them in the archive. */
export async function archiveSummaries(
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getMemories'>,
): Promise<void> {
  const told = (await memoryManager.getMemories()).filter(isTold);
  await memoryManager.addTagsBatch(told.flatMap(({ id }) => archiveTags(id, 'profile_reset')));
}

function isTold(entry: StoredEntry): boolean {
  return entry.type === TYPE && !isArchived(entry);
}

/** Has the memories tell of the user what the profile does, also where that has returned to an earlier version. */
export async function followProfile(memoryManager: MemoryManager, summary: string): Promise<void> {
  if (!summary.trim()) return archiveSummaries(memoryManager);
  const current = await memoryManager.getIdentitySummary();
  if (current?.trim() !== summary.trim()) await replaceUserSummary(memoryManager, summary);
}

/** Stores a summary from the user in place of their last one. */
export function replaceUserSummary(memoryManager: MemoryManager, summary: string): Promise<void> {
  return replaceSummary(memoryManager, { summary, tags: TAGS });
}

/** Stores a summary by a model in place of the last one by a model, and as the current one. */
export async function replaceGeneratedSummary(
  memoryManager: MemoryManager,
  { summary, isLocal }: { summary: string; isLocal: boolean },
): Promise<void> {
  await memoryManager.updateIdentitySummary(summary);
  const tags = [...TAGS, GENERATED_TAG, ...(isLocal ? [LOCAL_TAG] : [])];
  await replaceSummary(memoryManager, { summary, tags });
}

/** Tells a text that the user had written on this machine when it comes back to be saved: no provider may see it then. */
export async function isLocalSummary(memoryManager: MemoryManager, summary: string): Promise<boolean> {
  return (await memoryManager.getMemories()).some(
    ({ type, content, tags = [] }) =>
      type === TYPE && tags.includes(LOCAL_TAG) && content.trim() === summary.trim(),
  );
}

/** The old ones go only when the new one is stored. One that was saved at the same time is no old one. */
async function replaceSummary(
  memoryManager: MemoryManager,
  { summary, tags }: { summary: string; tags: string[] },
): Promise<void> {
  const isGenerated = tags.includes(GENERATED_TAG);
  const [generated, plain] = await listSummaries(memoryManager);
  const replaced = isGenerated ? [...generated, ...pickCopies(plain, generated)] : plain;
  const timestamp = new Date().toISOString();
  const added = await memoryManager.addMemory({ type: TYPE, content: summary, tags, timestamp });
  // The newest one counts, also beside others.
  const ids = replaced.map(({ id }) => id).filter((id) => id !== added.id);
  await memoryManager.deleteEntriesBatch(ids).catch(() => {});
}

async function listSummaries(memoryManager: Pick<MemoryManager, 'getMemories'>) {
  const summaries = (await memoryManager.getMemories()).filter(({ type }) => type === TYPE);
  const isGenerated = ({ tags = [] }: StoredEntry) => tags.includes(GENERATED_TAG);
  return [summaries.filter(isGenerated), summaries.filter((entry) => !isGenerated(entry))] as const;
}

/** Each summary by a model was also stored as the current one, just before. What the user has saved since is theirs. */
function pickCopies(plain: readonly StoredEntry[], generated: readonly StoredEntry[]): StoredEntry[] {
  return plain.filter((entry) =>
    generated.some((each) => each.content === entry.content && timeOf(entry) <= timeOf(each)),
  );
}
