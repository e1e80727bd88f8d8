import type { JsonRecord } from './records.js';

/** One step of an answer. */
export type ProcessedTurn =
  | { type: AnswerSegmentType; content: string }
  | {
      type: 'toolCall';
      name: string;
      arguments: JsonRecord;
      result: unknown;
      /** Blocked: the same call had been made before, and was not made again. */
      status: 'success' | 'error' | 'blocked';
    }
  /** The model was still calling tools when it had to stop. */
  | {
      type: 'continuePrompt';
      content: string;
      details: { turnCount: number; maxTurns: number; reason: string };
    };

export type AnswerSegmentType = 'assistantText' | 'thought' | 'action';

/** What `/api/chat` answers, with status 200 also where no model could answer: look at `failed` first. */
export type ProviderChatReply = {
  /** In the order in which they happened. */
  processedTurns: ProcessedTurn[];
  selectedMemoryIds: string[];
  /** The model's last text whole, where `processedTurns` holds it in pieces. Empty when it wrote none. */
  fullText: string;
  failed?: true;
  /** Why it failed, for the user to read. */
  error?: string;
  modelUsed?: string;
  context: {
    totalContextBlocks: number;
    usedAdvancedFeatures: boolean;
    usedDeepContext: false;
    model?: string;
    provider?: string;
  };
};
