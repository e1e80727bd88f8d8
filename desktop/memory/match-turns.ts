import { findTurns } from '#shared/graph/find-turns.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS } from '#shared/values/durations.js';
import { holdsText } from '#store/exchanges/holds-text.js';
import { readNow } from '#store/graphs/graph-search.js';
import { type GraphMessage, listGraphMessages } from '../utils/imports/transcripts/graph-messages.js';

type Side = GraphMessage['speaker'];

/** What memory keeps of a question and its answer. */
export type SaidExchange = Record<Side, string> & {
  timeMs: number;
  /** The answers of a roundtable are one turn. */
  run: string;
};

const START_LENGTH = 100;
const startOf = (side: Side, text: string) =>
  side + toLine(text.slice(0, 2 * START_LENGTH)).slice(0, START_LENGTH);

/** The turn of each run in each of the files; null for one that cannot be read now. */
export function readMatchingTurns(
  paths: readonly string[],
  exchanges: readonly SaidExchange[],
): ([run: string, turn: string][] | null)[] {
  return paths.map((path) => {
    try {
      return matchTurns(exchanges, JSON.parse(readNow(path) ?? ''));
    } catch {
      return null;
    }
  });
}

/** "Yes" is said often, so the answers must be alike, and those nearest in time find each other first. */
function matchTurns(exchanges: readonly SaidExchange[], graph: unknown): [string, string][] {
  const shown = findTurns(graph);
  const turnsOfNodes = new Map<string, string[]>();
  for (const [turn, { question, answers }] of shown) {
    for (const id of [question ?? [], ...answers].flat()) {
      turnsOfNodes.set(id, [...(turnsOfNodes.get(id) ?? []), turn]);
    }
  }
  const texts = new Map<string, string>();
  const byStart = new Map<string, GraphMessage[]>();
  for (const message of listGraphMessages(graph) ?? []) {
    texts.set(message.nodeId, message.text);
    const start = startOf(message.speaker, message.text);
    byStart.set(start, [...(byStart.get(start) ?? []), message]);
  }
  const pairs = exchanges.flatMap(({ run, timeMs, ...said }) => {
    const findAlike = (side: Side) => byStart.get(startOf(side, said[side]));
    const isAnswered = (turn: string) => {
      const { question, answers } = shown.get(turn)!;
      // The answer to an early question may be gone.
      return turn === question || answers.some((id) => holdsText(said.assistant, texts.get(id) ?? ''));
    };
    // Of an answer in several parts, no node may begin as the memory does.
    return (findAlike('assistant') ?? findAlike('user') ?? []).flatMap(({ nodeId, timestamp = '' }) => {
      const distanceMs = Math.abs((Date.parse(timestamp) || timeMs + DAY_MS) - timeMs);
      if (distanceMs > DAY_MS) return [];
      return (turnsOfNodes.get(nodeId) ?? [])
        .filter((turn) => !said.assistant || isAnswered(turn))
        .map((turn) => ({ run, turn, distanceMs }));
    });
  });
  const turns = new Map<string, string>();
  const taken = new Set<string>();
  for (const { run, turn } of pairs.sort((a, b) => a.distanceMs - b.distanceMs)) {
    if (turns.has(run) || taken.has(turn)) continue;
    turns.set(run, turn);
    taken.add(turn);
  }
  return [...turns];
}
