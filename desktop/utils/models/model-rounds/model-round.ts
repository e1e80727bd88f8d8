import type { ContentBlock } from '@anthropic-ai/sdk/resources/messages';
import type { Content } from '@google/genai';
import type { ChatCompletionAssistantMessageParam } from 'openai/resources/chat/completions';
import type { ResponseOutputItem } from 'openai/resources/responses/responses';
import type { ModelRules } from '#shared/models/providers/model-rules.js';
import type { TokenCounts } from '#shared/models/usage.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatMessage } from '../chat/chat-messages.js';
import type { ImageBlock } from '../chat/image-parts.js';
import type { ToolDefinition } from '../chat/tool-converters.js';

// One call of a model: what goes in and what comes out, in the same form for every provider.

/** What the usage log counts a call under. */
export type CallAccount = { route: string; feature: string; projectId?: string | null };

export type RoundRequest = {
  /** Also a "-1m" id, which names a large context window. */
  model: string;
  system?: string | SystemPart[];
  /** Those of the role "system" go where the provider takes them; Claude takes none here. */
  messages: RoundMessage[];
  /** Later rounds only add to the messages: Claude bills those that it knows at a fraction then. */
  isConversationLasting?: boolean;
  /** The place of a message that later turns repeat without what is told with it. Found by its aside. */
  passingMessage?: number;
  tools?: ToolDefinition[];
  /** `any` makes the model call a tool, where it lets itself be made. Without it, the model chooses. */
  toolChoice?: 'auto' | 'any' | 'none';
  /** The answer shall be JSON, of the schema's form if there is one. Such a round offers no tools. */
  json?: { schema?: JsonRecord };
  /** For the answer, and for thoughts that `thinking` asks for. A model that thinks unasked gets more. */
  maxTokens: number;
  /** Goes only to models that take one. */
  temperature?: number;
  /** For Claude, which otherwise does without thoughts where it can. The others think as they always do. */
  thinking?: 'shown' | 'hidden';
  /** Goes only to models that take one. */
  effort?: Effort;
  /** Set by `createPlayRound` for short texts, where a model thinks unasked. */
  leastThought?: ModelRules['leastThought'];
  /** Lets another model step in within the same call where a model with a strict safety filter declines. */
  mayFallBack?: boolean;
  /** Who calls books it at its end. This is for a call that ends with the application. */
  account?: CallAccount;
  signal?: AbortSignal;
  /** With it the answer comes in pieces. */
  onEvent?(event: RoundEvent): void;
  /** Sees what is sent, in the provider's form, right before it is. */
  onSend?(sent: SentRequest): void;
};

export type SystemPart = {
  text: string;
  /** Later rounds send the same tools and the same system text up to here: Claude bills them at a fraction then. */
  isLasting?: boolean;
};

export type Effort = 'low' | 'medium' | 'high' | 'xhigh' | 'max';

export type RoundMessage = ChatMessage | PlayedRound;

/** An earlier round of the same turn. Providers want to see it again as it was, with the results of all calls. */
export type PlayedRound = {
  answer: RoundAnswer;
  /** Calls without a result are left out. */
  results: ToolResult[];
  /** More that the model is told beside the results: a text, or a list of text and image parts. */
  remarks?: string | unknown[];
};

export type ToolResult = {
  call: ProposedToolCall;
  /** What is no text goes out as JSON. */
  result: unknown;
  images?: ImageBlock[];
  isError?: boolean;
};

export type ProposedToolCall = {
  /** Gemini gives none. */
  id?: string;
  name: string;
  arguments: JsonRecord;
  /** Set when the arguments are not what the model meant to write; such a call must not run. */
  argsError?: string;
};

export type RoundEvent =
  /** Between two pieces, the model has thought or called a tool. No line break parts them. */
  | { type: 'text' | 'thinking'; text: string; isNewPiece: boolean }
  /** The model begins to write a call. Its arguments come with the answer. */
  | { type: 'tool-call'; id?: string; name: string }
  /** What the call has cost so far, for callers who may stop it. Only Claude and Gemini tell. */
  | { type: 'usage'; usage: TokenCounts };

export type SentRequest = {
  streaming: boolean;
  tools: readonly unknown[];
  messages: readonly unknown[];
  rawBody: object;
};

export type RoundAnswer = {
  /** What the model said, in the pieces that it came in. Some models put blank ones before their calls. */
  texts: string[];
  thoughts: string[];
  toolCalls: ProposedToolCall[];
  stopReason: StopReason;
  /** With `refused`: the model's own words, or why the provider's filter ended the answer. */
  refusal?: { words: string } | { category: string };
  usage: TokenCounts;
  /** Who has answered, under whose id the call is billed: a provider may let another model answer than the one that was sent. */
  model: string;
  /** Only Claude has more than one. */
  contextVariant?: '1m' | 'standard';
  state: AnswerState;
};

type StopReason =
  /** The model has said all that it wanted to say. */
  | 'complete'
  /** It waits for the results of its calls. */
  | 'tools'
  /** The output limit or the context window ended it: the end is missing. */
  | 'truncated'
  | 'refused';

/** The answer as the provider sent it, with signed or sealed thoughts that only the provider can read. */
export type AnswerState =
  | { form: 'anthropic'; content: ContentBlock[] }
  | { form: 'chat'; message: ChatCompletionAssistantMessageParam }
  | { form: 'responses'; output: ResponseOutputItem[] }
  | { form: 'google'; content?: Content };
