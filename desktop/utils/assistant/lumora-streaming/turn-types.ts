import type { ToolCallRecord, TurnEvent } from '#shared/lumora/lumora-turn.js';
import type { ModelProvider } from '#shared/models/catalog.js';
import type { TokenCounts } from '#shared/models/usage.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../../models/chat/chat-messages.js';
import type { ImageBlock } from '../../models/chat/image-parts.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { LocalText } from '../../models/local-models/local-inference-types.js';
import type { CallAccount, RoundAnswer } from '../../models/model-rounds/model-round.js';
import type { CompatibleServer } from '../../models/model-rounds/model-rounds.js';

/** Plays one turn of the assistant with the model that the id names, tools included. Never rejects. */
export type StreamLumoraTurn = (options: StreamTurnOptions) => Promise<StreamTurnResult>;

export type StreamTurnOptions = {
  model: string;
  /** The same in every turn of a conversation, as far as can be: what stays the same costs a fraction. */
  systemPrompt: string;
  /** Oldest first, the user's new one last. The oldest are left out where the model cannot hold them all. */
  messages: ChatMessage[];
  /** Belongs to the last message. */
  attachedImage?: { dataUrl: string };
  tools: ToolDefinition[];
  /** Which of them a local model gets, in place of those that the settings name. */
  localToolNames?: string[];
  /** Without it, only the special tools run. */
  executeTool?(name: string, args: JsonRecord): Promise<unknown>;
  /** Is asked first. Null hands the call on to `executeTool`. */
  onSpecialTool?(name: string, args: JsonRecord): Promise<SpecialToolResult | null>;
  /**
   * Must not fail. A tool runs once its `tool-start` has been taken, and the turn goes on once its `tool-result` has: who
   * keeps a record of the turn can have it on disk by then.
   */
  writeEvent(event: TurnEvent): void | Promise<void>;
  /** Ends the turn at once, but for tools that run: half of their writes would be worse than none. */
  signal: AbortSignal;
  /** `any` makes the model begin with a tool that changes nothing, where it lets itself be made. */
  toolChoice?: 'auto' | 'any';
  /** Missing where no provider is called. */
  account?: CallAccount;
};

/**
 * One turn against a server on this machine that speaks like OpenAI. Unlike `StreamLumoraTurn` it rejects when the server
 * fails, so that the caller can have the turn played in another way.
 */
export type StreamOpenAI = (options: StreamTurnOptions & CompatibleServer) => Promise<LocalText>;

export type SpecialToolResult = {
  resultText: string;
  isError?: boolean;
  /** For the model to see, beside the text. */
  imageBlock?: ImageBlock;
};

/** Holds all that was said and done, also where the turn has failed or was stopped. */
export type StreamTurnResult = {
  provider: StreamProvider;
  /** Who has answered last; of a local model, its file name. */
  model: string;
  /** Only Claude has more than one. */
  contextVariant?: RoundAnswer['contextVariant'];
  /** All text events joined. Empty when the model said nothing: it is never blank. */
  assistantText: string;
  thinkingText: string;
  /** How often the model began to speak anew, after a thought or a tool. */
  textSeams: number;
  toolCalls: ToolCallRecord[];
  usage: TurnUsage;
  /** The same for each request by itself, as it is billed. */
  spentByCall: CallCosts[];
  /** How many of the oldest messages the model did not get, since it cannot hold them all. */
  leftOutCount: number;
  /**
   * How the last answer ended. Unknown where the turn has failed or was stopped; a local model's is known only where it
   * was cut off.
   */
  stopReason?: RoundAnswer['stopReason'];
  /**
   * Why there is no answer, or not all of it; no event has told it. With the stop reason `refused`, the model or its
   * provider declined, and would do so again. A stopped turn has none.
   */
  error?: string;
};

/** How a turn ended, as far as it was not stopped. */
export type TurnEnding = Pick<StreamTurnResult, 'stopReason' | 'error'>;

export type StreamProvider = ModelProvider | 'unknown';

/** Without a model where it ran on this computer. */
export type CallCosts = TokenCounts & { model?: string };

export type TurnUsage = TokenCounts & {
  /** The requests that were made. */
  calls: number;
};
