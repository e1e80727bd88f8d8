import { HOUR_MS } from '#shared/values/durations.js';
import { type Exchange, writeExchange } from '#store/exchanges/group-exchanges.js';
import { isImported } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { timeOf } from '#store/records/memory-entry.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { isWithin, type TimeSpan } from './asked-time.js';

/** What the searches have found for a question. */
type Findings = {
  /** Each list best first; the scores tell how much of the words is shared. */
  byWords: readonly (readonly FoundMemory[])[];
  byMeaning: readonly FoundMemory[];
  /** Of the conversations that the question calls by their titles: they come first. */
  named?: readonly FoundMemory[];
};

type RankingOptions = {
  memoryManager: Pick<MemoryManager, 'compareMeaning' | 'getExchanges'>;
  /** Memories of this time come first. */
  askedTime?: TimeSpan;
  /** What is told of a turn, by the whole turn and the one of its records that was found: one of the two, or nothing. */
  choose: (whole: FoundMemory, found: FoundMemory) => FoundMemory | undefined;
  /** How alike a turn has to be, by its words or its meaning. */
  threshold?: number;
};

type RankedTurn = {
  /** With the likeness of its words or its meaning, whichever is better, as its score. */
  memory: FoundMemory;
  /** How well words and meaning fit together: 1 for the first by words that is also alike in meaning. */
  fit: number;
};

type Turn = {
  exchange: Exchange;
  memory: FoundMemory;
  /** What its places among those found by words are worth. */
  places: number;
  /** How much of the question's words it shares. */
  share: number;
  /** Unknown without the language model, and of what has no vector yet. */
  likeness?: number;
  isNamed?: boolean;
};

/** Where only the words are alike, words and meaning together need so many times as much as one of them. */
const TOGETHER = 1.5;
/** What was said right before and after a turn tells what it is about. */
const NEIGHBOR_WEIGHT = 0.25;
/** Ten thousand imported conversations would crowd out what is said now. */
const IMPORT_DISCOUNT = 0.05;
/** More than any score. */
const ASKED_FOR_WEIGHT = 10;

/**
 * Joins what several searches have found for a question, best first, with whole turns in the place of their messages. Words
 * know names and numbers, meaning knows other wordings: each turn is judged by both, and what they say is added up.
 */
export async function rankTurns(
  question: string,
  { byWords, byMeaning, named = [] }: Findings,
  { memoryManager, askedTime, choose, threshold = 0 }: RankingOptions,
): Promise<RankedTurn[]> {
  const exchanges = await memoryManager.getExchanges();
  const turns = new Map<string, Turn>();
  for (const found of [...byWords, named]) {
    const seen = new Set<Turn>();
    for (const memory of found) {
      const turn = findTurn(memory);
      if (!turn) continue;
      // The first one gets 1, the second one a half, the third one a third.
      if (!seen.has(turn)) turn.places += 1 / (seen.size + 1);
      seen.add(turn);
      turn.share = Math.max(turn.share, memory.__score ?? 0);
    }
  }
  for (const memory of byMeaning) noteLikeness(findTurn(memory), memory.__score);
  for (const turn of named.map(findTurn)) if (turn) turn.isNamed = true;
  await compare([...turns.values()]);

  const ranked = [...turns.values()].filter(isAlike).map((turn) => ({ turn, score: rank(turn) }));
  return ranked.sort((a, b) => b.score - a.score).map(({ turn }) => describe(turn));

  /** The turn that a memory belongs to, which may be found by itself and by its messages. */
  function findTurn(memory: FoundMemory): Turn | undefined {
    const exchange = exchanges.find(memory);
    const known = turns.get(exchange.id);
    if (known) return known;
    const chosen = choose(writeExchange(exchange), memory);
    if (!chosen) return undefined;
    const turn = { exchange, memory: chosen, places: 0, share: 0 };
    turns.set(exchange.id, turn);
    return turn;
  }

  /** Those that only words have found may be alike in meaning as well. */
  async function compare(found: readonly Turn[]) {
    const ids = found.flatMap(({ exchange }) => exchange.records.map(({ id }) => id));
    const compared = await memoryManager.compareMeaning(question, ids).catch(() => undefined);
    for (const turn of found) {
      for (const { id } of turn.exchange.records) noteLikeness(turn, compared?.get(id));
    }
  }

  function isAlike({ share, likeness, isNamed }: Turn): boolean {
    if (isNamed) return true;
    if (likeness === undefined) return share >= threshold;
    return likeness >= threshold || (share >= threshold && share + likeness >= TOGETHER * threshold);
  }

  function rank(turn: Turn): number {
    const { before, after } = exchanges.findNeighbors(turn.memory);
    const near = [before, after].filter((other) => other && isNear(other, turn.exchange));
    const neighborScore = Math.max(0, ...near.map((other) => fitOf(turns.get(other!.id))));
    const isAskedFor = turn.isNamed || isWithin(askedTime, turn.memory);
    const importScore = isImported(turn.memory) ? -IMPORT_DISCOUNT : 0;
    return fitOf(turn) + NEIGHBOR_WEIGHT * neighborScore + (isAskedFor ? ASKED_FOR_WEIGHT : 0) + importScore;
  }
}

/** How well words and meaning fit. Where the meaning is not known, the share of the words has to stand for it. */
function fitOf(turn: Turn | undefined): number {
  return turn ? turn.places + (turn.likeness ?? turn.share) : 0;
}

function isNear(one: Exchange, other: Exchange): boolean {
  return Math.abs(timeOf(one.records[0]!) - timeOf(other.records[0]!)) < HOUR_MS;
}

function noteLikeness(turn: Turn | undefined, likeness: number | undefined) {
  if (turn && likeness !== undefined) turn.likeness = Math.max(turn.likeness ?? 0, likeness);
}

function describe(turn: Turn): RankedTurn {
  const { memory, share, likeness = 0 } = turn;
  return { memory: { ...memory, __score: Math.max(share, likeness) }, fit: fitOf(turn) / 2 };
}
