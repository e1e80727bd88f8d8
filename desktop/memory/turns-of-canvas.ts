import { findTurns } from '#shared/graph/find-turns.js';
import { RUN_TAG } from '#shared/graph/roundtable-run.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { TURN_TAG, turnOf } from '#shared/memory/turn-tag.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS } from '#shared/values/durations.js';
import { type Exchange, isTalk, readSide } from '#store/exchanges/group-exchanges.js';
import { holdsText } from '#store/exchanges/holds-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { type GraphMessage, listGraphMessages } from '../utils/imports/transcripts/graph-messages.js';

type Memory = Pick<
  MemoryManager,
  'addTagsBatch' | 'getConversation' | 'getExchanges' | 'getMemory' | 'loadGraphDefinition'
>;
type Side = GraphMessage['speaker'];

const START_LENGTH = 100;
const startOf = (side: Side, text: string) =>
  side + toLine(text.slice(0, 2 * START_LENGTH)).slice(0, START_LENGTH);

/** All that memory keeps of these turns. Of what was imported, the node has the id of its memory. */
export async function findTurnMemories(
  memoryManager: Memory,
  graphId: string,
  turnIds: readonly string[],
): Promise<StoredEntry[]> {
  await nameTurns(memoryManager, graphId);
  const wanted = new Set<string | undefined>(turnIds);
  const said = (await memoryManager.getConversation(graphId)).filter((entry) => wanted.has(turnOf(entry)));
  const imported = await Promise.all(turnIds.map((id) => memoryManager.getMemory(id)));
  return [...said, ...imported.flatMap((memory) => memory ?? [])];
}

/** The nodes that show these memories of a canvas: first those of the question, or of the answers. */
export async function openTurnNodes(memoryManager: Memory, graphId: string) {
  await nameTurns(memoryManager, graphId);
  const turns = findTurns(await memoryManager.loadGraphDefinition(graphId).catch(() => null));
  return (turnId: string, isUser: boolean): string[] => {
    const { question, answers = [] } = turns.get(turnId) ?? {};
    return isUser ? [question ?? [], ...answers].flat() : [...answers, question ?? []].flat();
  };
}

/**
 * Early versions gave their memories no id of a turn. They get it here, by their texts and times: once for each canvas, so that
 * nothing else has to compare these.
 */
export async function nameTurns(memoryManager: Memory, graphId: string): Promise<void> {
  const isUnnamed = (entry: StoredEntry) =>
    isTalk(entry) && !turnOf(entry) && Boolean(entry.tags?.includes('source:kestrelbay'));
  const unnamed = (await memoryManager.getConversation(graphId)).filter(isUnnamed);
  if (unnamed.length === 0) return;
  const graph = await memoryManager.loadGraphDefinition(graphId).catch(() => null);
  // The ids are for good, and a canvas that cannot be read now may be there later.
  if (!graph) return;
  const { find } = await memoryManager.getExchanges();
  const exchanges = new Map(unnamed.map(find).map((exchange) => [exchange.id, exchange]));
  const turns = matchTurns([...exchanges.values()], graph);
  // What is on the canvas no more has an id as well, so that nobody looks for it again.
  const changes = Array.from(exchanges.values(), (exchange) => {
    return { id: exchange.id, tag: TURN_TAG + (turns.get(runOf(exchange)) ?? exchange.id) };
  });
  await memoryManager.addTagsBatch(changes);
}

/** The answers of a roundtable are one turn. */
const runOf = ({ id, records }: Exchange) => tagValue(records[0]!.tags, RUN_TAG) ?? id;

/** The turn of each run. "Yes" is said often, so the answers must be alike, and those nearest in time find each other first. */
function matchTurns(exchanges: readonly Exchange[], graph: unknown): ReadonlyMap<string, string> {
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
  const pairs = exchanges.flatMap((exchange) => {
    const read = (side: Side) => exchange.records.map((record) => readSide(record, side)).find(Boolean) ?? '';
    const findAlike = (side: Side) => byStart.get(startOf(side, read(side)));
    const [answer, timeMs] = [read('assistant'), timeOf(exchange.records[0]!)];
    const isAnswer = (nodeId: string) => holdsText(answer, texts.get(nodeId) ?? '');
    // Of an answer in several parts, no node may begin as the memory does.
    return (findAlike('assistant') ?? findAlike('user') ?? []).flatMap(({ nodeId, timestamp = '' }) => {
      const distanceMs = Math.abs((Date.parse(timestamp) || timeMs + DAY_MS) - timeMs);
      if (distanceMs > DAY_MS) return [];
      return (turnsOfNodes.get(nodeId) ?? [])
        .filter((turn) => !answer || shown.get(turn)!.answers.some(isAnswer))
        .map((turn) => ({ run: runOf(exchange), turn, distanceMs }));
    });
  });
  const turns = new Map<string, string>();
  const taken = new Set<string>();
  for (const { run, turn } of pairs.sort((a, b) => a.distanceMs - b.distanceMs)) {
    if (turns.has(run) || taken.has(turn)) continue;
    turns.set(run, turn);
    taken.add(turn);
  }
  return turns;
}
