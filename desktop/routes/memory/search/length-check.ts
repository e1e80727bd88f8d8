import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import type { ExchangeFinder } from '#store/exchanges/exchange-finder.js';
import type { MemoryEntry, StoredEntry } from '#store/records/memory-entry.js';

const MIN_CONTENT_LENGTH = 20;

/** Whether a memory says enough to be shown. "Penicillin." says little, but not as an answer. */
export function createLengthCheck(exchanges: ExchangeFinder): (memory: StoredEntry) => boolean {
  const isLong = (...memories: readonly MemoryEntry[]) =>
    isAsLongAs(MIN_CONTENT_LENGTH, memories.map(({ content }) => content.trim()).join(' '));
  return (memory) => isLong(memory) || isLong(...exchanges.find(memory).records);
}
