/*
 * Picks out the edges that tie a consolidating memo to a memory it covers. `readMemoLink` decides
 * for one record, and `findMemoLinks` runs it over a whole list and gathers the hits under the
 * memo's id.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import { addToGroup } from '#shared/values/group-by.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from './memory-entry.js';
import { parseRecord } from './parse-record.js';

export const CONSOLIDATION_TAG = 'consolidation';
export const COVERAGE_REASON = 'consolidated_summary';

/** Says that a memo sums up a memory. */
export type MemoLink = { id: string; memoId: string; coveredId: string };

/** Undefined for every other record. */
export function readMemoLink({ id, type, content, tags }: StoredEntry): MemoLink | undefined {
  // Type and tag are tested first, so the content of other records is never parsed here.
  if (type !== 'related_edge' || !tags?.includes(CONSOLIDATION_TAG)) return undefined;
  const { fromId, toId, reason } = parseRecord(content) ?? {};
  if (reason !== COVERAGE_REASON) return undefined;
  return { id, memoId: textOf(fromId), coveredId: textOf(toId) };
}

/** The links of each memo, by its id. */
export async function findMemoLinks(
  memories: readonly StoredEntry[],
): Promise<ReadonlyMap<string, readonly MemoLink[]>> {
  const links = new Map<string, MemoLink[]>();
  const slices = createWorkSlices();
  for (const entry of memories) {
    // Awaiting between slices means a long list need not be walked in one go.
    if (slices.isOver()) await slices.next();
    const link = readMemoLink(entry);
    if (link) addToGroup(links, link.memoId, link);
  }
  return links;
}
