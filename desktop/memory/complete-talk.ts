import { createWorkSlices } from '#base/processes/work-slices.js';
import { readSide, writeExchange } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { matchesFilters, type SearchOptions } from '#store/search/search-filters.js';

/** Readers that have room for a few hundred letters would see nothing of an answer behind a longer question. */
const MAX_QUESTION_BEFORE_ANSWER = 200;

/**
 * What a search has found, as models can use it: imported conversations have a record for each message, and a question is
 * worth nothing without its answer. What was found stays alone where the whole exchange is not what `filters` ask for.
 */
export async function completeTalk<Found extends StoredEntry>(
  memoryManager: Pick<MemoryManager, 'getExchanges'>,
  found: readonly Found[],
  filters: SearchOptions = {},
): Promise<Found[]> {
  const exchanges = await memoryManager.getExchanges();
  const slices = createWorkSlices();
  const completed: Found[] = [];
  for (const memory of found) {
    if (slices.isOver()) await slices.next();
    const exchange = exchanges.find(memory);
    const whole = { ...memory, ...writeExchange(exchange) };
    const isInSight =
      exchange.id === memory.id ||
      readSide(exchange.records[0]!, 'user').length <= MAX_QUESTION_BEFORE_ANSWER;
    completed.push(isInSight && matchesFilters(whole, filters) ? whole : memory);
  }
  return completed;
}
