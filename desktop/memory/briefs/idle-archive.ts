import { withoutContext } from '#shared/memory/spoken-text.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { isRecent } from '#shared/values/recorded-times.js';
import { isTalk } from '#store/exchanges/group-exchanges.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { isDeleted, type StoredEntry } from '#store/records/memory-entry.js';
import { readChatMessages } from '../../utils/models/chat/chat-messages.js';
import type { MemoryServices } from '../pipeline-context.js';
import { findBrief, type ThreadActivityEntry, type ThreadMemory, threadTag } from '../thread-memory.js';

const CHECK_INTERVAL_MS = 60_000;
const IDLE_MS = 10 * 60_000;
const FORGET_MS = 60 * 60_000;

/** How the blocks begin that the canvas adds to its requests; they tell of the user, not of the thread. */
const CONTEXT_BLOCKS = [
  '### User Context',
  '### Profile Context',
  '### Keystone Memories',
  '[Memory Context',
];

type IdleArchiveServices = Pick<MemoryServices, 'debugLog' | 'clock' | 'memoryManager'> &
  Pick<ThreadMemory, 'threadBriefs' | 'threadLastActivity'> & {
    generateThreadBrief(threadId: string, messages: unknown[]): Promise<void>;
    flushThreadBriefsSoon(): void;
  };

/** Looks for threads that went quiet and sums each up in a memory. Answers what ends the search. */
export function startIdleArchive(services: IdleArchiveServices): () => void {
  const { debugLog, clock, memoryManager, threadBriefs, threadLastActivity } = services;
  const { generateThreadBrief, flushThreadBriefsSoon } = services;
  let cancelCheck = clock.after(CHECK_INTERVAL_MS, check);

  async function check(): Promise<void> {
    cancelCheck = clock.after(CHECK_INTERVAL_MS, check);
    for (const [threadId, activity] of threadLastActivity) {
      if (activity.archived || isRecent(activity.lastActivityAt, IDLE_MS, clock.now())) continue;
      // Before any waiting, since the next check may start meanwhile.
      activity.archived = true;
      try {
        await storeSummary(threadId, activity);
      } catch {
        debugLog('[Memory] idle thread not archived');
      }
    }
    forgetOldThreads();
  }

  async function storeSummary(threadId: string, activity: ThreadActivityEntry): Promise<void> {
    const { graphId, projectId, lastMessages, lastActivityAt } = activity;
    const turns = graphId ? (await memoryManager.getConversation(graphId)).filter(isRemembered) : [];
    // What memory does not hold any more, no summary may bring back.
    if ((graphId && turns.length === 0) || threadLastActivity.get(threadId) !== activity) return;
    const brief = findBrief(threadBriefs, threadId, activity.turnIds)?.brief;
    const summary = brief || (await writeMissingBrief(threadId, activity));
    // Something of it was deleted meanwhile, or it goes on.
    if (!summary || threadLastActivity.get(threadId) !== activity) return;
    await memoryManager.updateConversationSummary(threadId, summary, {
      tags: [threadTag(threadId), ...(graphId ? [`conversation:${graphId}`] : [])],
      data: {
        derived: true,
        coveredIds: listCovered(turns, activity.turnIds),
        madeFrom: listMarks(turns),
        sourceGraphId: graphId,
        threadId,
        sourceProjectId: projectId,
        turnCount: lastMessages.length,
        periodEnd: new Date(lastActivityAt).toISOString(),
      },
      projectId: projectId ?? undefined,
    });
    debugLog('[Memory] idle thread archived');
  }

  async function writeMissingBrief(
    threadId: string,
    { lastMessages, turnIds }: ThreadActivityEntry,
  ): Promise<string | undefined> {
    if (lastMessages.length < 3) return undefined;
    const ownMessages = readChatMessages(lastMessages).filter(
      ({ content }) =>
        typeof content !== 'string' ||
        !CONTEXT_BLOCKS.some((beginning) => withoutContext(content).startsWith(beginning)),
    );
    if (ownMessages.length < 2) return undefined;
    await generateThreadBrief(threadId, ownMessages);
    return findBrief(threadBriefs, threadId, turnIds)?.brief;
  }

  function forgetOldThreads(): void {
    for (const [threadId, { archived, lastActivityAt }] of threadLastActivity) {
      if (!archived || clock.now() - lastActivityAt <= FORGET_MS) continue;
      threadLastActivity.delete(threadId);
      threadBriefs.delete(threadId);
      flushThreadBriefsSoon();
    }
  }

  return () => cancelCheck();
}

const isRemembered = (entry: StoredEntry) => isTalk(entry) && !isDeleted(entry);

/** The summary goes with them. Where none is found that was asked in this thread, it may tell of any on the canvas. */
function listCovered(turns: readonly StoredEntry[], turnIds: readonly string[]): string[] {
  const ofThread = turns.filter((turn) => turnIds.includes(turnOf(turn) ?? ''));
  return (ofThread.length > 0 ? ofThread : turns).map(({ id }) => id);
}
