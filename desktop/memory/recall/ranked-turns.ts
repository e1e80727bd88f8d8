import { isImported } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { isWithin, type TimeSpan } from './asked-time.js';
import { createTurnFinder } from './whole-turns.js';

export type RankedMemory = { memory: FoundMemory; score: number };

type RankingOptions = {
  memoryManager: Pick<MemoryManager, 'getConversation'>;
  /** Memories of this time come first. */
  askedTime?: TimeSpan;
  accepts: (memory: FoundMemory) => boolean;
};

/** Among equally good turns, the one whose neighbours fit as well is meant. */
const NEIGHBOR_WEIGHT = 0.03;
/** Ten thousand imported conversations would crowd out what is said now. */
const IMPORT_DISCOUNT = 0.05;
/** More than any score. */
const ASKED_TIME_WEIGHT = 10;

/**
 * Joins what several searches have found for a question, best first, with whole turns in the place of their messages. The
 * searches take turns: words know names and numbers, meaning knows other wordings, and neither score says how good the
 * other's is.
 */
export async function rankTurns(
  lists: readonly (readonly RankedMemory[])[],
  { memoryManager, askedTime, accepts }: RankingOptions,
): Promise<FoundMemory[]> {
  const { findWhole, findNeighbors } = createTurnFinder(memoryManager);
  return takeTurns(await Promise.all(lists.map(rankList)));

  async function rankList(found: readonly RankedMemory[]): Promise<FoundMemory[]> {
    const best = new Map<string, RankedMemory>();
    for (const { memory, score } of found) {
      const whole = { ...(await findWhole(memory)), __score: memory.__score };
      const accepted = [whole, memory].find(accepts);
      if (accepted && score > (best.get(accepted.id)?.score ?? -1))
        best.set(accepted.id, { memory: accepted, score });
    }
    const ranked: RankedMemory[] = [];
    for (const { memory, score } of best.values()) {
      const neighbors = (await findNeighbors(memory)).map((id) => best.get(id)?.score ?? 0);
      const timeScore = isWithin(askedTime, memory) ? ASKED_TIME_WEIGHT : 0;
      const importScore = isImported(memory) ? -IMPORT_DISCOUNT : 0;
      ranked.push({
        memory,
        score: importScore + timeScore + score + NEIGHBOR_WEIGHT * Math.max(0, ...neighbors),
      });
    }
    return ranked.sort((a, b) => b.score - a.score).map(({ memory }) => memory);
  }
}

export function rankByScore(found: readonly FoundMemory[]): RankedMemory[] {
  return found.map((memory) => ({ memory, score: memory.__score ?? 0 }));
}

/** For searches that rank by more than their score says. */
export function rankByPlace(found: readonly FoundMemory[]): RankedMemory[] {
  return found.map((memory, place) => ({ memory, score: 1 - place / found.length }));
}

/** The first of each list, then the second of each; where one was taken already, the next comes. */
function takeTurns(lists: readonly FoundMemory[][]): FoundMemory[] {
  const taken = new Map<string, FoundMemory>();
  const remaining = lists.map((list) => [...list].reverse());
  while (remaining.some((list) => list.length > 0)) {
    for (const list of remaining) {
      let next = list.pop();
      while (next && taken.has(next.id)) next = list.pop();
      if (next) taken.set(next.id, next);
    }
  }
  return [...taken.values()];
}
