/*
 * Counts exchanges by their state, a question and its answers as one. Each memory manager has its
 * own counter, which loads the memories and the exchange finder, has the conversation cache call
 * `countStates` for the records it needs read, and adds up the partial figures with `sumUp`.
 * Within an exchange the first record decides the state.
 */
import { createSharedRun } from '#base/processes/shared-run.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { DreamStats } from '#shared/memory/dream-cycle.js';
import type { ExchangeFinder } from '#store/exchanges/exchange-finder.js';
import { writeExchange } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { createConversationCache } from '../../../../memory/conversation-cache.js';
import { isCurated, isJudged, shouldArchiveHeuristic } from './worthless.js';

type Memory = Pick<MemoryManager, 'getExchanges' | 'getMemories'>;

type Count = (pauseMs: number) => Promise<DreamStats>;

/**
 * The counter is kept because its conversation cache lives in it: a new one for every call would
 * start with nothing read. Weak keys let a manager go once nobody else holds it.
 */
const counters = new WeakMap<Memory, Count>();

/**
 * How much of the memories the nightly run has looked through. The first count of a start takes a second after ten years of
 * use; who asks only ahead makes pauses for others.
 */
export function countCurated(memoryManager: Memory, { pauseMs = 0 } = {}): Promise<DreamStats> {
  const count = counters.get(memoryManager) ?? createCounter(memoryManager);
  counters.set(memoryManager, count);
  return count(pauseMs);
}

function createCounter(memoryManager: Memory): Count {
  const readConversations = createConversationCache<DreamStats>();
  // Shared by all calls of this counter, as the shared run takes no arguments. `read` looks it up
  // each time, so a caller who wants no pauses also speeds up what a running count has yet to
  // read.
  let pauseMs = 0;
  const count = createSharedRun(async () => {
    const memories = await memoryManager.getMemories({ withDeleted: true });
    const exchanges = await memoryManager.getExchanges();
    const read = (records: readonly StoredEntry[]) => countStates(records, exchanges, pauseMs);
    return sumUp(await readConversations(memories, { read, pauseMs }));
  });
  return (wantedPauseMs) => {
    pauseMs = wantedPauseMs;
    return count();
  };
}

async function countStates(
  memories: readonly StoredEntry[],
  { find }: ExchangeFinder,
  pauseMs?: number,
): Promise<DreamStats> {
  const stats = { total: 0, archived: 0, reviewed: 0, heuristicCandidates: 0 };
  const counted = new Set<string>();
  const slices = createWorkSlices({ pauseMs });
  for (const memory of memories) {
    if (slices.isOver()) await slices.next();
    // When the question has been counted, the ids of its answers are in the set as well, and the
    // loop passes over them.
    if (counted.has(memory.id) || !isCurated(memory)) continue;
    const exchange = find(memory);
    for (const { id } of exchange.records) counted.add(id);
    const [first] = exchange.records;
    stats.total += 1;
    if (isArchived(first!)) stats.archived += 1;
    else if (isJudged(first!)) stats.reviewed += 1;
    // To write an exchange takes long, and one whose question is worth something needs no look at its answer.
    else if (shouldArchiveHeuristic(first!) && shouldArchiveHeuristic(writeExchange(exchange)))
      stats.heuristicCandidates += 1;
  }
  // Candidates are still unreviewed and are not subtracted: 12 in all, 5 archived and 3 reviewed
  // leave 4.
  return { ...stats, unreviewed: stats.total - stats.archived - stats.reviewed };
}

function sumUp(counted: readonly DreamStats[]): DreamStats {
  const sum = { total: 0, archived: 0, reviewed: 0, unreviewed: 0, heuristicCandidates: 0 };
  for (const stats of counted)
    for (const name of Object.keys(sum) as (keyof DreamStats)[]) sum[name] += stats[name];
  return sum;
}
