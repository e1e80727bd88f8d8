import { createWorkSlices } from '#base/processes/work-slices.js';
import type { ToldRecords } from '../privacy/told-records.js';
import { isArchived, type StoredEntry } from '../records/memory-entry.js';
import { conversationOf } from '../records/search-indexes.js';
import { createExchangeIndex } from './exchange-index.js';
import { type Exchange, isTalk, isWholeTurn, writeExchange } from './group-exchanges.js';

export type ExchangeFinder = ReturnType<typeof createExchangeFinder>;

/** Tells which records are one exchange. Whatever lists, counts, judges or deletes memories asks it. */
export function createExchangeFinder(records: Pick<ToldRecords, 'indexBy' | 'isTold'>) {
  const { locate } = records.indexBy(createExchangeIndex);

  /** Whoever hears of one exchange may not be told of the next. */
  const mayTell = (record: StoredEntry) => !isArchived(record) && (!records.isTold || records.isTold(record));

  function find(memory: StoredEntry): Exchange {
    const { exchange } = locate(memory);
    const { reply } = exchange;
    return reply && !mayTell(reply) ? { ...exchange, reply: undefined } : exchange;
  }

  /** Those said right before and after, in the same conversation. */
  function findNeighbors(memory: StoredEntry): { before?: Exchange; after?: Exchange } {
    const { exchanges, place } = locate(memory);
    const [before, after] = [exchanges[place - 1], exchanges[place + 1]].map((other) =>
      other && mayTell(other.records[0]!) ? other : undefined,
    );
    return { before, after };
  }

  /** Each exchange once, in the place of its first memory, by the one that says most of it. */
  async function pickOnce<Memory extends StoredEntry>(memories: readonly Memory[]): Promise<Memory[]> {
    const picked = new Map<string, { memory: Memory; rank: number }>();
    const slices = createWorkSlices();
    const shared = findShared(memories);
    for (const memory of memories) {
      if (slices.isOver()) await slices.next();
      const isShared = shared.has(conversationOf(memory) ?? '');
      const { id, records } = isShared ? find(memory) : { id: memory.id, records: [memory] };
      const rank = records.findIndex((record) => record.id === memory.id);
      const known = picked.get(id);
      if (!known) picked.set(id, { memory, rank });
      else if (rank < known.rank) Object.assign(known, { memory, rank });
    }
    return Array.from(picked.values(), ({ memory }) => memory);
  }

  /** The exchanges that these memories belong to, each as one memory with its question and its answer. */
  async function listWhole(memories: readonly StoredEntry[]): Promise<StoredEntry[]> {
    const whole = new Map<string, StoredEntry>();
    const slices = createWorkSlices();
    for (const memory of memories) {
      if (slices.isOver()) await slices.next();
      const exchange = find(memory);
      if (!whole.has(exchange.id)) whole.set(exchange.id, writeExchange(exchange));
    }
    return [...whole.values()];
  }

  return { find, findNeighbors, pickOnce, listWhole };
}

/** All records of the exchanges that these belong to. Each one names the record by which it was found. */
export function completeExchanges(
  records: Pick<ToldRecords, 'indexBy' | 'get' | 'isTold'>,
  ids: Iterable<string>,
): Map<string, { foundBy: string; exchangeId: string }> {
  const { find } = createExchangeFinder(records);
  const all = new Map<string, { foundBy: string; exchangeId: string }>();
  for (const foundBy of new Set(ids)) {
    const memory = records.get(foundBy);
    const exchange = memory && find(memory);
    const exchangeId = exchange?.id ?? foundBy;
    all.set(foundBy, { foundBy, exchangeId });
    for (const { id } of exchange?.records ?? []) if (!all.has(id)) all.set(id, { foundBy, exchangeId });
  }
  return all;
}

/**
 * The conversations of which several memories may be one exchange, which two whole turns never are. To group the others would
 * take longer than the search that found them.
 */
function findShared(memories: readonly StoredEntry[]): Set<string> {
  const firsts = new Map<string, StoredEntry>();
  const shared = new Set<string>();
  for (const memory of memories) {
    const conversation = isTalk(memory) ? conversationOf(memory) : undefined;
    if (conversation === undefined) continue;
    const first = firsts.get(conversation);
    if (!first) firsts.set(conversation, memory);
    else if (!isWholeTurn(first) || !isWholeTurn(memory)) shared.add(conversation);
  }
  return shared;
}
