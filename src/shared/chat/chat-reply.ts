import type { JsonRecord } from '../values/unknown-values.js';

/** One step of an answer. */
export type ProcessedTurn =
  | { type: AnswerSegmentType; content: string; timestamp?: string }
  | {
      type: 'toolCall';
      name: string;
      arguments: JsonRecord;
      result: unknown;
      /** Blocked: the same call had been made before, and was not made again. */
      status: 'success' | 'error' | 'blocked';
      timestamp?: string;
    }
  /** A tool call as the routes of GPT, Gemini and Grok answer it, which have other names for its parts. */
  | {
      type: 'toolCall';
      toolName: string;
      toolArgs: JsonRecord;
      toolResult: unknown;
      status: 'success' | 'error' | 'blocked';
    }
  /** The model was still calling tools when it had to stop. */
  | {
      type: 'continuePrompt';
      content: string;
      details: { turnCount: number; maxTurns: number; reason: string };
    };

export type AnswerSegmentType = 'assistantText' | 'thought' | 'action';

/**
 * What the chat routes without a stream answer. `/api/chat` does so with status 200 also where no model could answer:
 * look at `failed` first.
 */
export type ProviderChatReply = {
  /** In the order in which they happened. */
  processedTurns: ProcessedTurn[];
  selectedMemoryIds: string[];
  /** From `/api/chat`: the model's last text whole, where `processedTurns` holds it in pieces. Empty when it wrote none. */
  fullText?: string;
  /** The model's last text ended at its output limit: the end is missing. */
  truncated?: true;
  /** Why there is no answer, or not all of it, or what it had to do without. The user reads it, no model has said it. */
  notice?: string;
  failed?: true;
  /** Why it failed, for the user to read. */
  error?: string;
  /** As `context.model`. */
  modelUsed?: string;
  context: {
    totalContextBlocks: number;
    usedAdvancedFeatures: boolean;
    usedDeepContext: false;
    /** Who has answered, though another may be chosen: providers end their models. */
    model?: string;
    directModel?: string;
    provider?: string;
  };
};

/** What these routes answer, line by line, to callers who read along: their `wantsPieces` is true. */
export type DirectChatEvent =
  { type: 'text-piece'; text: string } | { type: 'reply'; reply: ProviderChatReply };
