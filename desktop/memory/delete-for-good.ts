import { filterInSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import { REASON_PREFIX } from './restore-archived.js';

/** By so much the lengths of two memories may differ that say the same. */
const MAX_SPACING = 200;

/**
 * Deletes what the user wants gone, with all that was made from it, whoever had moved it to the archive before. Answers how many
 * memories are gone. Only within `changeArchive`.
 */
export async function deleteForGood(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'deleteEntriesBatch' | 'forgetEntries'>,
  ids: readonly unknown[],
  { onlyArchived }: { onlyArchived: boolean },
): Promise<number> {
  const wanted = new Set(ids);
  const entries = (await memoryManager.getMemories({ withDeleted: true })).filter(
    (entry) => wanted.has(entry.id) && (isArchived(entry) || !onlyArchived),
  );
  // What was made from a copy still tells of the memory that was kept.
  const copies = await findKeptCopies(memoryManager, entries);
  const listIds = (isTold: boolean) =>
    entries.filter(({ id }) => copies.has(id) === isTold).map(({ id }) => id);
  const [told, others] = [listIds(true), listIds(false)];
  const deleted = told.length > 0 ? await memoryManager.deleteEntriesBatch(told) : 0;
  return deleted + (others.length > 0 ? await memoryManager.forgetEntries(others) : 0);
}

/** Why a repeated memory is no loss: the newest of those that still say the same, by the id of the repeated one. */
export async function findKeptCopies(
  memoryManager: Pick<MemoryManager, 'getMemories'>,
  entries: readonly StoredEntry[],
): Promise<ReadonlyMap<string, StoredEntry>> {
  const repeated = entries.filter(({ tags }) => tagValue(tags, REASON_PREFIX) === 'duplicate');
  if (repeated.length === 0) return new Map();
  const texts = new Set(repeated.map(({ content }) => toComparableText(content)));
  const lengths = new Set(
    repeated.flatMap(({ content }) => [-1, 0, 1].map((step) => stepOf(content) + step)),
  );
  const leaving = new Set(entries.map(({ id }) => id));
  const alike = await filterInSlices(
    await memoryManager.getMemories(),
    (entry) =>
      // Cheap first: most are of another length by far.
      lengths.has(stepOf(entry.content)) &&
      !isArchived(entry) &&
      !leaving.has(entry.id) &&
      texts.has(toComparableText(entry.content)),
    { pauseMs: 0 },
  );
  const newest = new Map(
    newestFirst(alike)
      .reverse()
      .map((entry) => [toComparableText(entry.content), entry]),
  );
  return new Map(
    repeated.flatMap(({ id, content }) => {
      const kept = newest.get(toComparableText(content));
      return kept ? [[id, kept]] : [];
    }),
  );
}

const stepOf = (content: string) => Math.floor(content.length / MAX_SPACING);
