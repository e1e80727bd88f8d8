import { dirname, join } from 'node:path';
import type { Deletion } from '#store/records/derived-memories.js';
import type { MemoryServices } from '../pipeline-context.js';
import type { ThreadActivityEntry, ThreadBriefEntry, ThreadMemory, ThreadPlace } from '../thread-memory.js';
import { createBriefFile } from './brief-file.js';
import { type BriefWriterServices, createBriefWriter } from './brief-writer.js';
import { startIdleArchive } from './idle-archive.js';

const TURNS_PER_BRIEF = 5;
const MAX_THREADS = 200;

type ThreadBriefServices = BriefWriterServices &
  Pick<MemoryServices, 'debugLog' | 'clock' | 'memoryManager' | 'resolvedPaths'>;

/** Keeps a short brief of every thread that goes on, and one in long-term memory of every thread that went quiet. */
export function createThreadBriefs(services: ThreadBriefServices): ThreadMemory {
  const { debugLog, clock, memoryManager, resolvedPaths } = services;
  const threadLastActivity = new Map<string, ThreadActivityEntry>();
  const briefFile = createBriefFile({
    path: join(dirname(resolvedPaths.memoryPath), 'thread-briefs.json'),
    debugLog,
    clock,
  });
  const threadBriefs = briefFile.restore();
  /** By thread, each run with a mark of its own: what was deleted meanwhile, it must not bring back. */
  const generatingBriefs = new Map<string, symbol>();
  const writeBrief = createBriefWriter(services);
  const stopIdleArchive = startIdleArchive({
    ...services,
    threadBriefs,
    threadLastActivity,
    generateThreadBrief,
    flushThreadBriefsSoon: briefFile.writeSoon,
  });

  const stopListening = memoryManager.onDeleted(forgetConversations);

  /**
   * Nothing that was made from what the user has deleted may be told or remembered later. A thread of which nobody knows the
   * canvas any more goes as well: five turns later, it has a brief again.
   */
  async function forgetConversations({ conversations }: Deletion): Promise<void> {
    if (conversations.size === 0) return;
    for (const threadId of new Set([...threadBriefs.keys(), ...threadLastActivity.keys()])) {
      const graphId = threadLastActivity.get(threadId)?.graphId;
      if (graphId && !conversations.has(graphId)) continue;
      threadBriefs.delete(threadId);
      threadLastActivity.delete(threadId);
      generatingBriefs.delete(threadId);
    }
    await briefFile.writeNow();
  }

  function trackThreadActivity(threadId: string, messages: unknown[], place: ThreadPlace = {}): void {
    threadLastActivity.set(threadId, {
      lastActivityAt: clock.now(),
      lastMessages: messages,
      archived: false,
      graphId: place.graphId ?? null,
      projectId: place.projectId ?? null,
      turnIds: place.turnIds ?? [],
      isLocal: place.isLocal ?? false,
    });
    evictOldest(threadLastActivity);
  }

  async function countTurn(threadId: string, messages: unknown[], place?: ThreadPlace): Promise<void> {
    trackThreadActivity(threadId, messages, place);
    const entry = readBrief(threadId);
    const turnsSinceUpdate = entry.turnsSinceUpdate + 1;
    threadBriefs.set(threadId, { ...entry, turnsSinceUpdate });
    if (turnsSinceUpdate >= TURNS_PER_BRIEF) await generateThreadBrief(threadId, messages);
  }

  /** Does nothing while the thread's brief is being written, and never rejects. */
  async function generateThreadBrief(threadId: string, messages: unknown[]): Promise<void> {
    if (generatingBriefs.has(threadId)) return;
    const run = Symbol(threadId);
    generatingBriefs.set(threadId, run);
    threadBriefs.set(threadId, { ...readBrief(threadId), isGenerating: true });
    const { isLocal, turnIds: madeFrom } = threadLastActivity.get(threadId)!;
    const brief = await writeBrief(messages, { isLocal }).catch(() => '');
    if (generatingBriefs.get(threadId) !== run) return;
    if (!brief) debugLog('[Memory] no new thread brief');
    threadBriefs.set(threadId, {
      ...readBrief(threadId),
      // An older brief tells the next model more than none.
      ...(brief && { brief, lastUpdated: clock.now(), madeFrom }),
      turnsSinceUpdate: 0,
      isGenerating: false,
    });
    generatingBriefs.delete(threadId);
    evictOldest(threadBriefs);
    briefFile.writeSoon();
  }

  function readBrief(threadId: string): ThreadBriefEntry {
    return (
      threadBriefs.get(threadId) ?? {
        brief: '',
        turnsSinceUpdate: 0,
        lastUpdated: clock.now(),
        isGenerating: false,
      }
    );
  }

  function cleanup(): Promise<void> {
    stopIdleArchive();
    stopListening();
    return briefFile.writeNow();
  }

  return { threadBriefs, threadLastActivity, trackThreadActivity, countTurn, cleanup };
}

/** The threads that were seen first go first. */
function evictOldest(threads: Map<string, unknown>): void {
  for (const threadId of threads.keys()) {
    if (threads.size <= MAX_THREADS) return;
    threads.delete(threadId);
  }
}
