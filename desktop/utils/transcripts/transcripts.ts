import { stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { isMissing, readIfPresent } from '../../../src/backend/base/files/json-file.js';
import { appendJsonLines } from '../../../src/backend/base/files/json-lines.js';
import { fileQueue } from '../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../src/backend/base/files/write-atomic.js';
import type { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import { getMemoryFilePath } from '../../../src/backend/common/shard-path.js';
import type { ProjectEntry } from '../../../src/shared/projects.js';
import { listGraphMessages } from './graph-messages.js';
import { type Conversation, createTranscriptLine, type Message } from './transcript-line.js';

type TranscriptPlace = { graphId?: string; projectId?: string };

type TranscriptServices = {
  memoryPath: string;
  memoryManager: Pick<MemoryManager, 'loadGraphDefinition' | 'invalidateTypeCounts'>;
  projectIndexUtils: { getProjectById(id: string): Promise<ProjectEntry | null> };
};

/**
 * The transcripts of the canvas: one file per graph in the memory store, one line per message. The store files the
 * turns that it captures itself under the same name.
 */
export function createTranscripts({ memoryPath, memoryManager, projectIndexUtils }: TranscriptServices) {
  async function append(messages: Message[], place: TranscriptPlace): Promise<{ filePath: string }> {
    const { filePath, conversation } = await open(place);
    await appendJsonLines(
      filePath,
      messages.map((message) => createTranscriptLine(message, conversation)),
    );
    await announceChange();
    return { filePath };
  }

  /** Writes the transcript of a graph that has none yet, from its saved nodes. */
  async function ensureFromGraph(graphId: string, projectId?: string) {
    const { filePath, conversation } = await open({ graphId, projectId });
    // Whoever else writes this file waits meanwhile, so that no line of theirs is replaced.
    const result = await fileQueue.run(resolve(filePath), async () => {
      if (await hasContent(filePath)) return { status: 'exists' };
      const messages = listGraphMessages(await loadGraph(graphId));
      const lines = messages?.map((message) =>
        JSON.stringify(createTranscriptLine(message, { ...conversation, projectId: undefined })),
      );
      await writeFileAtomic(filePath, lines?.map((line) => `${line}\n`).join('') ?? '');
      return lines ? { status: 'created_from_graph', count: lines.length } : { status: 'created_empty' };
    });
    if (result.count !== undefined) await announceChange();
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
    return { filePath, conversation: { graphId, projectId, title } satisfies Conversation };
  }

  async function loadGraph(graphId: string): Promise<unknown> {
    // A graph that the store cannot load counts as none.
    const graph = await memoryManager.loadGraphDefinition(graphId).catch(() => null);
    return graph ?? readEarlyGraph(join(memoryPath, 'graphs', `${graphId}.json`));
  }

  async function announceChange(): Promise<void> {
    try {
      await memoryManager.invalidateTypeCounts();
    } catch {
      // The lines are stored; a store that is not there has no counts either.
    }
  }

  return { append, ensureFromGraph };
}

/** Where early versions kept their graphs. */
async function readEarlyGraph(path: string): Promise<unknown> {
  return JSON.parse((await readIfPresent(path)) ?? 'null');
}

async function hasContent(path: string): Promise<boolean> {
  try {
    return (await stat(path)).size > 0;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}
