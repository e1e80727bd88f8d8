/** What the pipeline knows of a conversation thread that goes on. */
export type ThreadBriefEntry = {
  /** Empty until one was made. */
  brief: string;
  turnsSinceUpdate: number;
  /** In milliseconds since 1970, like every time here. */
  lastUpdated: number;
  isGenerating: boolean;
  /** The turns that it tells of. */
  madeFrom?: readonly string[];
};

/** Names the thread on what was said in it and made from it. */
export const threadTag = (threadId: string) => `thread:${threadId}`;

/**
 * The brief of a thread, unless it tells of turns that the conversation does not hold any more: who changes a question, or asks
 * it again, takes back what came of it.
 */
export function findBrief(
  threadBriefs: ReadonlyMap<string, ThreadBriefEntry>,
  threadId: string,
  turnIds: readonly string[],
): ThreadBriefEntry | undefined {
  const entry = threadBriefs.get(threadId);
  return entry?.brief && entry.madeFrom?.every((id) => turnIds.includes(id)) ? entry : undefined;
}

export type ThreadActivityEntry = {
  lastActivityAt: number;
  /** As the client sent them, without what memory added. */
  lastMessages: unknown[];
  archived: boolean;
  graphId: string | null;
  projectId: string | null;
  /** Those that the messages tell of. */
  turnIds: readonly string[];
  /** A model on this machine has answered last: what was said goes to no provider. */
  isLocal: boolean;
};

export type ThreadPlace = Partial<Pick<ThreadActivityEntry, 'graphId' | 'projectId' | 'turnIds' | 'isLocal'>>;

/** Kept by `briefs/`; the injection tells it of every turn that went well. */
export type ThreadMemory = {
  threadBriefs: Map<string, ThreadBriefEntry>;
  threadLastActivity: Map<string, ThreadActivityEntry>;
  trackThreadActivity(threadId: string, messages: unknown[], place?: ThreadPlace): void;
  /** Tracks the activity too. Fulfils when the brief is written that was due with this turn, if one was. */
  countTurn(threadId: string, messages: unknown[], place?: ThreadPlace): Promise<void>;
  cleanup(): unknown;
};
