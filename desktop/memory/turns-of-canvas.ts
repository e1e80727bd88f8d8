import { filterInSlices } from '#base/processes/work-slices.js';
import { findTurns } from '#shared/graph/find-turns.js';
import { RUN_TAG } from '#shared/graph/roundtable-run.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { TURN_TAG, turnOf } from '#shared/memory/turn-tag.js';
import { type Exchange, isTalk, readSide } from '#store/exchanges/group-exchanges.js';
import { isAsking } from '#store/exchanges/join-messages.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { listConversations } from '#store/records/search-indexes.js';
import { findGraphPaths } from '../utils/canvas/projects/project-graph-files.js';
import { surveyFiles } from '../utils/system/file-surveys/answer-survey.js';
import type { SaidExchange } from './match-turns.js';

type Memory = Pick<
  MemoryManager,
  'addTagsBatch' | 'baseMemoryPath' | 'getConversation' | 'getExchanges' | 'getMemory' | 'loadGraphDefinition'
>;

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

/**
 * The imported ones among these memories that still stand on a canvas: several may show the same chat, whose memories they share,
 * and an answer may have several parts. `isDeleted` tells what the user has deleted on canvases that may not be saved yet.
 */
export async function findShown(
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'getExchanges'>,
  memories: readonly StoredEntry[],
  isDeleted: (messageId: string, graphId: string) => boolean,
): Promise<ReadonlySet<StoredEntry>> {
  const imported = memories.filter((memory) => !turnOf(memory));
  if (imported.length === 0) return new Set();
  const { find } = await memoryManager.getExchanges();
  const answers = new Map(imported.map((memory) => [memory, listAnswers(find(memory).records)]));
  const canvases = [...(await findGraphPaths(memoryManager.baseMemoryPath))];
  const paths = canvases.map(([, path]) => path);
  const found = await surveyFiles('shownMessages', paths, JSON.stringify([...answers.values()].flat()));
  const shown = new Set(
    canvases.flatMap(([graphId], place) => found[place]!.filter((id) => !isDeleted(id, graphId))),
  );
  return new Set(imported.filter((memory) => answers.get(memory)!.some((id) => shown.has(id))));
}

/** Those by which one sees that an exchange is there: a question without its answer tells nothing of it. */
function listAnswers(records: readonly StoredEntry[]): string[] {
  const answers = records.filter((record) => !isAsking(record));
  return (answers.length > 0 ? answers : records).map(({ id }) => id);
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
export async function nameAllTurns(
  memoryManager: Memory & Pick<MemoryManager, 'getMemories'>,
): Promise<void> {
  const unnamed = await filterInSlices(await memoryManager.getMemories({ withDeleted: true }), isUnnamed);
  if (unnamed.length === 0) return;
  const paths = await findGraphPaths(memoryManager.baseMemoryPath);
  for (const graphId of listConversations(unnamed)) await nameTurns(memoryManager, graphId, paths);
}

async function nameTurns(
  memoryManager: Memory,
  graphId: string,
  paths?: ReadonlyMap<string, string>,
): Promise<void> {
  const unnamed = (await memoryManager.getConversation(graphId)).filter(isUnnamed);
  if (unnamed.length === 0) return;
  const path = (paths ?? (await findGraphPaths(memoryManager.baseMemoryPath))).get(graphId);
  if (!path) return;
  const { find } = await memoryManager.getExchanges();
  const exchanges = [...new Map(unnamed.map(find).map((exchange) => [exchange.id, exchange])).values()];
  const said = JSON.stringify(exchanges.map(describe));
  const [found] = await surveyFiles('matchingTurns', [path], said);
  // The ids are for good, and a canvas that cannot be read now may be there later.
  if (!found) return;
  const turns = new Map(found);
  // What is on the canvas no more has an id as well, so that nobody looks for it again.
  const changes = exchanges.map((exchange) => {
    return { id: exchange.id, tag: TURN_TAG + (turns.get(runOf(exchange)) ?? exchange.id) };
  });
  await memoryManager.addTagsBatch(changes);
}

function isUnnamed(entry: StoredEntry): boolean {
  return isTalk(entry) && !turnOf(entry) && Boolean(entry.tags?.includes('source:kestrelbay'));
}

function describe(exchange: Exchange): SaidExchange {
  const { records } = exchange;
  const read = (side: 'user' | 'assistant') =>
    records.map((record) => readSide(record, side)).find(Boolean) ?? '';
  return {
    ...{ run: runOf(exchange), user: read('user'), assistant: read('assistant') },
    timeMs: timeOf(records[0]!),
  };
}

const runOf = ({ id, records }: Exchange) => tagValue(records[0]!.tags, RUN_TAG) ?? id;
