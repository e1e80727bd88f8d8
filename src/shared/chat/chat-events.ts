import type { TokenCounts } from '../models/usage.js';

/** One line of a chat stream, told by its `type`. */
export type ChatStreamEvent =
  /** The request is in order, and this model answers. */
  | { type: 'start'; provider: string; model: string }
  | (TokenCounts & {
      type: 'usage';
      provider: string;
      /** The id as it was sent to the provider. */
      model: string;
      /** Only Claude has more than one. */
      contextVariant?: '1m' | 'standard';
      timestamp: string;
    })
  | { type: 'thinking'; text: string }
  /**
   * What the model says in one step; from a local model, a piece of it. A notice says why there is no answer: it is for
   * the user alone, and is neither the model's word nor part of the conversation.
   */
  | { type: 'assistantText'; text: string; notice?: true }
  /**
   * The next words of a step, while the model writes them. Only who asks for them by `wantsPieces` gets them; the whole
   * text of the step follows all the same, and takes their place.
   */
  | { type: 'text-piece'; text: string }
  | { type: 'tool-start'; tool: { id: string; name: string; args: unknown } }
  /** How far a tool is, or what it waits for. */
  | { type: 'tool-progress'; tool: { id: string; name: string }; text: string }
  /** Comes before the result of a memory search. */
  | {
      type: 'search-summary';
      tool: 'memory-search';
      count: number;
      scope: string;
      filters: unknown;
      mode: string;
    }
  | {
      type: 'tool-result';
      tool: { id: string; name: string };
      /** Blocked: the same call had been made before, and was not made again. */
      status: 'success' | 'error' | 'blocked';
      result: unknown;
    }
  /** Whether a local model sees the pictures itself. */
  | { type: 'vision-status'; engine: 'sidecar'; model: string; seeing: true }
  | { type: 'vision-status'; engine: 'fallback'; error: string }
  /** Pictures were read as text for a model that cannot see. */
  | { type: 'ocr-status'; used: boolean; blocks: number; confidence: number }
  /** Ends the stream, unless `done` follows with the same error. */
  | { type: 'error'; error: string }
  /** Local models give a result only where their answer broke off. */
  | { type: 'done'; result?: ChatStreamResult };

export type ChatStreamResult = {
  /** The last text of the answer. */
  text: string;
  /** It ended at the model's output limit: the end is missing. */
  truncated?: true;
  /** The user has stopped it, maybe in another window. */
  stopped?: true;
  /** These three come from the providers' own streams. */
  provider?: string;
  model?: string;
  latencyMs?: number;
  /** The provider failed, and `text` is what there was until then. */
  error?: string;
};
