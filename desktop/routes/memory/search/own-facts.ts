import { filterInSlices } from '#base/processes/work-slices.js';
import { isArchived, type MemoryEntry } from '#store/records/memory-entry.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import { isCurrent, type Keystone } from '../../../utils/knowledge/keystones/keystone.js';
import { readIndex } from '../../../utils/knowledge/keystones/keystone-index.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type FactsContext = Pick<MemoryRoutesContext, 'memoryManager' | 'resolvedPaths'>;

/**
 * Finds what the user has approved of themselves, and put on their timeline, by all of the words. Both say in a few words what
 * holds for years, so that the search of memories leaves many of them out as too short.
 */
export async function findOwnFacts(
  { memoryManager, resolvedPaths }: FactsContext,
  words: readonly QueryWord[],
): Promise<MemoryEntry[]> {
  if (words.length === 0) return [];
  const isMeant = ({ content }: Pick<MemoryEntry, 'content'>) => countHeld(content, words) === words.length;
  const { approved = [] } = await readIndex(resolvedPaths.memoryPath);
  const events = await filterInSlices(
    await memoryManager.getMemories(),
    (entry) => entry.type === 'timeline_event' && !isArchived(entry) && isMeant(entry),
    { pauseMs: 0 },
  );
  return [...approved.filter(isCurrent).map(toResult).filter(isMeant), ...events];
}

function toResult({ id, content, category, createdAt }: Keystone) {
  return {
    id: `keystone_${id}`,
    type: 'keystone',
    content,
    timestamp: createdAt,
    tags: ['keystone', `category:${category}`],
    data: { keystoneId: id },
  };
}
