import { readdir, stat } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isContinuation } from '#shared/chat/continuation.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { isLongAnswer } from '#shared/memory/turn-text.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { createDeletedImports } from '#store/imports/deleted-imports.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { appendShardLines } from '#store/shards/append-lines.js';
import { getMemoryFilePath } from '#store/shards/shard-path.js';
import { openForgottenTurns } from '../../../memory/forgotten-turns.js';
import { type GraphMessage, listGraphMessages } from './graph-messages.js';
import { type Conversation, createTranscriptLine, type Message } from './transcript-line.js';

type TranscriptPlace = { graphId?: string; projectId?: string };

/** With the marks of the private things that it repeats, for the node that shows the answer. */
type AppendedTranscript = { filePath: string; madeFrom: string[] };

type TranscriptServices = {
  memoryPath: string;
  memoryManager: Parameters<typeof openForgottenTurns>[0] &
    Pick<MemoryManager, 'findMarksOfTurn' | 'invalidateTypeCounts'>;
  projectIndexUtils: { getProjectById(id: string): Promise<ProjectEntry | null> };
};

/**
 * The transcripts of the canvas: one file per graph in the memory store, one line per message. The store files the
 * turns that it captures itself under the same name.
 */
export function createTranscripts({ memoryPath, memoryManager, projectIndexUtils }: TranscriptServices) {
  async function append(messages: Message[], place: TranscriptPlace): Promise<AppendedTranscript> {
    const { filePath, conversation } = await open(place);
    const spoken = messages.filter(({ speaker, text }) => speaker !== 'user' || !isContinuation(text));
    if (spoken.length === 0) return { filePath, madeFrom: [] };
    const marks = await Promise.all(spoken.map((message) => findMarks(message, conversation)));
    const lines = spoken.map((message, place) => {
      const line = createTranscriptLine(message, conversation);
      const madeFrom = marks[place];
      // A short answer that repeats nothing says so, since no whole turn does: see `UNNOTED`.
      const isTelling = madeFrom && (madeFrom.length > 0 || !isLongAnswer(message.text));
      return isTelling ? { ...line, data: { madeFrom } } : line;
    });
    const writtenPath = await appendShardLines(filePath, lines);
    await announceChange(writtenPath);
    const turnIds = new Set(lines.flatMap((line) => turnOf(line) ?? []));
    if (place.graphId) await openForgottenTurns(memoryManager).settle(place.graphId, [...turnIds]);
    return { filePath: writtenPath, madeFrom: [...new Set(marks.flatMap((list) => list ?? []))] };
  }

  /** What an answer repeats of private things, the store keeps with each record of it. */
  async function findMarks({ speaker, entryType, extraTags }: Message, { graphId }: Conversation) {
    if (speaker !== 'assistant' || !graphId) return undefined;
    // It sums up all that was said, also what the user has deleted from memory.
    if (entryType === 'memo') return listMarks(await memoryManager.getConversation(graphId));
    const turnId = turnOf({ tags: extraTags });
    return turnId ? memoryManager.findMarksOfTurn(turnId).catch(() => undefined) : undefined;
  }

  /** Writes the transcript of a graph that has none yet, from its saved nodes. */
  async function ensureFromGraph(graphId: string, projectId?: string) {
    const { filePath, conversation } = await open({ graphId, projectId });
    // Whoever else writes this file waits meanwhile, so that no line of theirs is replaced.
    const result = await fileQueue.run(resolve(filePath), async () => {
      const isTold = (await hasContent(filePath)) || (await isToldElsewhere(dirname(filePath), graphId));
      if (isTold) return { status: 'exists' };
      const messages = listGraphMessages(await loadGraph(graphId));
      const lines = (messages && (await withoutImported(messages)))?.map((message) =>
        JSON.stringify(createTranscriptLine(message, { ...conversation, projectId: undefined })),
      );
      await writeFileAtomic(filePath, lines?.map((line) => `${line}\n`).join('') ?? '');
      return lines ? { status: 'created_from_graph', count: lines.length } : { status: 'created_empty' };
    });
    if (result.count !== undefined) await announceChange(filePath);
    return { filePath, ...result };
  }

  async function open({ graphId, projectId }: TranscriptPlace) {
    // A project that cannot be looked up counts as none: the messages matter more than the name of their file.
    const project = projectId ? await projectIndexUtils.getProjectById(projectId).catch(() => null) : null;
    const fileTitle =
      project?.name || project?.folderName || project?.primaryGraphId || graphId || `proj_${Date.now()}`;
    const filePath = getMemoryFilePath(undefined, new Date(), 'chat', [], undefined, memoryPath, {
      source: 'kestrelbay',
      title: fileTitle,
      id: graphId,
    });
    const title = project?.name || graphId || 'Kestrelbay conversation';
    return {
      filePath,
      conversation: { graphId, projectId, title } satisfies Conversation,
    };
  }

  /** What was imported is a memory already, unless the user has deleted it. */
  async function withoutImported(messages: GraphMessage[]): Promise<GraphMessage[]> {
    const deleted = new Set((await createDeletedImports(memoryPath).read()).map(({ id }) => id));
    const memories = await Promise.all(messages.map(({ nodeId }) => memoryManager.getMemory(nodeId)));
    return messages.filter(({ nodeId }, place) => !memories[place] && !deleted.has(nodeId));
  }

  async function loadGraph(graphId: string): Promise<unknown> {
    // A graph that the store cannot load counts as none.
    const graph = await memoryManager.loadGraphDefinition(graphId).catch(() => null);
    return graph ?? readEarlyGraph(join(memoryPath, 'graphs', `${graphId}.json`));
  }

  async function announceChange(filePath: string): Promise<void> {
    try {
      await memoryManager.invalidateTypeCounts(filePath);
    } catch {
      // The lines are stored; a store that is not there has no counts either.
    }
  }

  return { append, ensureFromGraph };
}

/**
 * A renamed project gets a new file, while the old one holds what was said before. When all of that was deleted, a line
 * break is left, and nothing may bring it back.
 */
async function isToldElsewhere(folder: string, graphId: string): Promise<boolean> {
  const ending = `__${graphId.slice(0, 8)}.jsonl`;
  for (const name of await readdir(folder)) {
    if (!name.endsWith(ending)) continue;
    const lines = await readIfPresent(join(folder, name));
    if (lines === '\n' || lines?.includes(JSON.stringify(`conversation:${graphId}`))) return true;
  }
  return false;
}

/** Where early versions kept their graphs. */
async function readEarlyGraph(path: string): Promise<unknown> {
  return parseJson((await readIfPresent(path)) ?? 'null');
}

async function hasContent(path: string): Promise<boolean> {
  try {
    return (await stat(path)).size > 0;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}
