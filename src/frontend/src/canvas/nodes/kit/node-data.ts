import type { NodeData } from '#shared/graph/graph-records.js';

/** What a provider really counted for one turn; on the input node and on the turn's newest answer. */
export type NodeTokenUsage = {
  actualInputTokens?: number;
  actualOutputTokens?: number;
  cacheReadTokens?: number;
  cacheCreationTokens?: number;
  contextVariant?: 'standard' | '1m';
  tokensRecordedAt?: string;
};

/** The size of the request that was last built for a node. */
export type ContextMetrics = { messageCount: number; payloadSize: number; modelName: string };

/** The canvas writes these records; nodes only show them. */
export type ChatInputData = NodeData &
  NodeTokenUsage & {
    /** A draft that was put into the node from outside, and by whom. */
    inputText?: string;
    inputSource?: string;
    /** The message last sent from this node, and who wrote it (see `message-author.ts`). */
    userMessage?: string;
    source?: string;
    /** The turn whose answer the message is, where one was sent on. */
    sentFrom?: string;
    /** Ready when absent. */
    interactionState?: 'ready' | 'processing' | 'sent';
    /** The id of an answer that would go on from here by itself, if the user were not writing (see `held-answers.ts`). */
    heldAnswer?: string;
    /** The message goes out once another answer has ended. */
    isWaiting?: boolean;
    threadId?: string;
    contextMetrics?: ContextMetrics;
    /** Stops the running answer. */
    cancelHandleId?: string;
    /** The turns of this message whose answers have yet to come to their end. */
    openTurns?: string[];
    /** What the user has deleted of their answers meanwhile (see `deleted-parts.ts`). */
    deletedParts?: string[];
    /** The one of them that has ended with the node's `error`. */
    failedTurn?: string;
    /** On a local node the model file that it asks, elsewhere the model that answered. */
    model?: string;
    provider?: string;
  };

export type ChatResponseData = NodeData &
  NodeTokenUsage & {
    content?: string;
    /** The answer in typed pieces; they count before `content`. */
    segments?: ChatSegment[];
    /** Why there is no answer, or not all of it. The model has not said it, so no other is told of it. */
    notice?: string;
    error?: string;
    /** The turn was stopped or has failed, but only after this text. */
    isWhole?: boolean;
    threadId?: string;
    model?: string;
    provider?: string;
    cancelHandleId?: string;
    /** The raw records of a local model's stream, one a line. */
    logs?: string;
  };

export type ChatSegment = {
  type: string;
  content: string;
  /** The model still writes it. */
  isGrowing?: boolean;
};
