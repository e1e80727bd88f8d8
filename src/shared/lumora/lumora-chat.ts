import type { ModelProvider } from '../models/catalog.js';
import type { JsonRecord } from '../values/unknown-values.js';
import type { CanvasChangeEvent, DocumentUpdate } from './lumora-tool-events.js';
import type { ToolCallRecord, TurnEvent } from './lumora-turn.js';

// The assistant's panel over every screen, and the server behind it.

/** One conversation, as its file keeps it. */
export type OverlayConversation = {
  id: string;
  /** Null until the first message gives it one. */
  title: string | null;
  createdAt: string;
  updatedAt: string;
  /** Oldest first. */
  messages: OverlayMessage[];
  /** The screens from which the conversation was used, in the order of first use. */
  viewsVisited: string[];
};

export type OverlayMessage = OverlayUserMessage | OverlayAssistantMessage;

export type OverlayUserMessage = {
  role: 'user';
  /** The same for a question and its answer, and for what memory keeps of them. Early messages have none. */
  turnId?: string;
  content: string;
  timestamp: string;
  viewAtTime: string | null;
  /** What that screen told about itself. The model reads it again in each later turn. */
  viewContext?: JsonRecord;
  /** The picture itself is not kept. */
  attachedImage?: { mimeType: string };
};

/** One that is being answered now. */
export type OverlayQuestion = OverlayUserMessage & { turnId: string };

export type OverlayAssistantMessage = {
  role: 'assistant';
  turnId?: string;
  content: string;
  timestamp: string;
  viewAtTime: string | null;
  model: string;
  provider: ModelProvider;
  toolCalls: OverlayToolCall[];
  /** The reply in parts; only where tools were called. */
  segments?: ReplySegment[];
  thinking?: string;
  /** The text is the system's own, in place of an answer. */
  isNotice?: true;
  /** It ended at the model's output limit: the end is missing. */
  truncated?: true;
  /** So many of the oldest messages the model could not hold: it has answered without them. */
  leftOutCount?: number;
  /** The rest has never come, or is still on its way. */
  unfinished?: true;
  /** The user wanted no more of it, or its window was gone. */
  stopped?: true;
  /** The reply tells of tool use that did not take place. */
  hallucinationSuspected?: true;
  hallucinationSignals?: HallucinationSignal[];
  /** This reply came in place of one that was flagged for the signals below. */
  retriedFromHallucination?: true;
  originalHallucinationSignals?: HallucinationSignal[];
  /** This reply came in place of an empty one. */
  retriedFromEmptyTurn?: true;
};

/** Pending: it runs, or was running when the application ended. */
export type OverlayToolCall = Omit<ToolCallRecord, 'status'> & {
  status: ToolCallRecord['status'] | 'pending';
};

/** Text and tools in the order in which they came. It begins and ends with a text, which may be empty. */
export type ReplySegment = { type: 'text'; text: string } | { type: 'tool'; toolCallId: string };

export type HallucinationSignal =
  | { type: 'silent-skip-with-intent'; textLength: number; userIntentTypes: string[] }
  | { type: 'fabricated-node-id'; matches: string[]; count: number }
  | { type: 'tool-name-mention-without-call'; tools: string[] }
  | { type: 'canvas-perception-claim' | 'tool-action-claim-without-call'; match: string }
  | {
      type: 'thinking-seam-with-intent';
      seams: number;
      seamSource: 'stream-blocks' | 'period-glue';
      intent: string;
    };

export type OverlayStreamRequest = {
  /** Without one, or with one that is gone, a new conversation begins. */
  conversationId?: string | null;
  message: string;
  /** By which the panel knows the question and its answer. */
  turnId?: string;
  currentView?: string;
  viewContext?: JsonRecord | null;
  attachedImage?: { dataUrl: string; mimeType?: string } | null;
  currentProjectId?: string | null;
};

/** One line of the answer to `POST /api/lumora-global/stream`. */
export type OverlayStreamEvent =
  | {
      type: 'start';
      provider: ModelProvider;
      model: string;
      conversationId: string;
      /** The time under which the question is kept. */
      askedAt: string;
    }
  | TurnEvent
  | DocumentUpdate
  | CanvasChangeEvent
  /** The turn goes on, unless nothing follows. */
  | { type: 'error'; error: string }
  /** What was shown of the reply is void: another one follows. */
  | { type: 'retry-pending'; signals: HallucinationSignal[] | [{ type: 'empty-turn' }] }
  | { type: 'retry-resolved'; stillFlagged: boolean; signals: HallucinationSignal[] | null }
  /** The reply stays, with a warning. */
  | { type: 'hallucination-warning'; signals: HallucinationSignal[] }
  | {
      type: 'end';
      conversationId: string;
      title: string;
      model: string;
      provider: ModelProvider;
      /** The end of the reply is missing. */
      truncated?: true;
      unfinished?: true;
      leftOutCount?: number;
    };

export type OverlayConversationSummary = Pick<
  OverlayConversation,
  'id' | 'createdAt' | 'updatedAt' | 'viewsVisited'
> & {
  title: string;
  messageCount: number;
  /** The passage that was searched for, where it is not the title. */
  excerpt?: string;
  /** The time of the message that holds it. */
  foundAt?: string;
};

export type OverlayConversationsAnswer = { conversations: OverlayConversationSummary[] };

export type OverlayConversationAnswer = {
  conversation: OverlayConversation;
  /** What the user has deleted while other messages stay, by `nameExchange`: a panel that still shows it drops it. */
  forgotten: string[];
};

/** By which messages and memories know what belongs together: early ones have no turn, and go by their times. */
export function nameExchange({ turnId, timestamp = '' }: { turnId?: string; timestamp?: string }): string {
  return turnId ?? timestamp;
}

export function withoutForgotten<Message extends Pick<OverlayMessage, 'turnId' | 'timestamp'>>(
  messages: readonly Message[],
  forgotten: readonly string[],
): Message[] {
  return messages.filter((message) => !forgotten.includes(nameExchange(message)));
}

/** What was said before a question, where that has failed and is now sent again: it stands in the conversation once. */
export function withoutFailedTry<Message extends ToldMessage>(
  messages: readonly Message[],
  question: string,
): readonly Message[] {
  const last = messages.findLastIndex(({ role }) => role === 'user');
  const isAnswered = messages
    .slice(last + 1)
    .some(({ content, toolCalls = [], isNotice }) => !isNotice && (content.trim() || toolCalls.length > 0));
  return messages[last]?.content === question && !isAnswered ? messages.slice(0, last) : messages;
}

type ToldMessage = Pick<OverlayMessage, 'role' | 'content'> & {
  toolCalls?: readonly unknown[];
  isNotice?: true;
};

/** Where the tools stand in a reply: for the server that keeps it and for the panel that shows it grow. */
export function cutReply(
  text: string,
  toolCalls: readonly Pick<OverlayToolCall, 'id' | 'textPosAtCall'>[],
): ReplySegment[] {
  const segments: ReplySegment[] = [];
  let cursor = 0;
  const inPlace = toolCalls.toSorted((a, b) => a.textPosAtCall - b.textPosAtCall);
  for (const { id, textPosAtCall } of inPlace) {
    const cut = Math.max(cursor, Math.min(textPosAtCall, text.length));
    segments.push({ type: 'text', text: text.slice(cursor, cut) }, { type: 'tool', toolCallId: id });
    cursor = cut;
  }
  return [...segments, { type: 'text', text: text.slice(cursor) }];
}
