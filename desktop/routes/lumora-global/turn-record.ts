import type { Clock } from '#base/clock/clock.js';
import { withMessages } from '#shared/lumora/chat-exchanges.js';
import {
  cutReply,
  type OverlayAssistantMessage,
  type OverlayConversation,
  type OverlayQuestion,
  type OverlayToolCall,
  withoutFailedTry,
} from '#shared/lumora/lumora-chat.js';
import type { TurnEvent } from '#shared/lumora/lumora-turn.js';
import type { ConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';

export type TurnRecord = ReturnType<typeof createTurnRecord>;

type RecordOptions = {
  conversations: Pick<ConversationStore, 'changeConversation' | 'saveNewConversation'>;
  /** Ends with the question. */
  conversation: OverlayConversation;
  question: OverlayQuestion;
  isNew: boolean;
  /** What the reply says of itself whatever it holds. */
  reply: Pick<OverlayAssistantMessage, 'viewAtTime' | 'model' | 'provider'>;
  clock: Clock;
  /** Is called once. */
  onSaveFailure(): void;
};

type ReplyMarks = Partial<
  Pick<
    OverlayAssistantMessage,
    | 'model'
    | 'truncated'
    | 'leftOutCount'
    | 'stopped'
    | 'hallucinationSuspected'
    | 'hallucinationSignals'
    | 'retriedFromHallucination'
    | 'originalHallucinationSignals'
    | 'retriedFromEmptyTurn'
  >
>;

/** Of a reply that was still being written when the application ended, no more than this is lost. */
const SAVE_EVERY_MS = 1000;

/**
 * The reply as it grows, and with it the conversation. It is on disk before a tool runs and again when the tool has ended,
 * so that after a crash nobody does the same a second time.
 */
export function createTurnRecord(options: RecordOptions) {
  const { conversations, question, clock, onSaveFailure } = options;
  let { conversation, isNew } = options;
  const told = conversation.messages;
  let text = '';
  let thinking = '';
  let toolCalls: OverlayToolCall[] = [];
  let isNotice = false;
  let marks: ReplyMarks = {};
  /** Also after a crash, nobody may take what there is for a whole answer. */
  let isWhole = false;
  let hasSaveFailed = false;
  let savedAt = clock.now();
  /** It stays in the conversation from the first time on, unless the user deletes it. */
  let isAsked = false;

  async function add(event: TurnEvent): Promise<void> {
    switch (event.type) {
      case 'delta':
        text += event.text;
        if (clock.now() - savedAt >= SAVE_EVERY_MS) void save();
        break;
      case 'thinking-delta':
        thinking += event.text;
        break;
      case 'tool-start': {
        const { tool, textPosAtCall } = event;
        toolCalls = [...toolCalls, { ...tool, textPosAtCall, result: '', status: 'pending' }];
        await save();
        break;
      }
      case 'tool-result': {
        const { tool, status, result } = event;
        toolCalls = toolCalls.map((call) => (call.id === tool.id ? { ...call, status, result } : call));
        await save();
      }
    }
  }

  /** Another reply begins, in place of the one so far. */
  function restart(): void {
    text = '';
    thinking = '';
    toolCalls = [];
    isNotice = false;
  }

  /** Says what the model did not. */
  function setNotice(notice: string): void {
    restart();
    text = notice;
    isNotice = true;
  }

  function mark(more: ReplyMarks): void {
    marks = { ...marks, ...more };
  }

  /** Nothing more is to come. */
  function complete(): void {
    isWhole = true;
  }

  /** Never rejects. Answers false when the conversation was deleted meanwhile. */
  async function save(): Promise<boolean> {
    savedAt = clock.now();
    const updatedAt = new Date(savedAt).toISOString();
    const reply = isSilent() ? [] : [toMessage(updatedAt)];
    conversation = { ...conversation, updatedAt, messages: [...told, ...reply] };
    try {
      if (isNew) await conversations.saveNewConversation(conversation);
      else {
        const saved = await conversations.changeConversation(conversation.id, putIn);
        if (!saved) return false;
        conversation = { ...conversation, title: saved.title };
      }
      isNew = false;
      isAsked = true;
    } catch {
      if (!hasSaveFailed) onSaveFailure();
      hasSaveFailed = true;
    }
    return true;
  }

  /** Puts the question with its reply in the conversation, of which the user may have deleted something meanwhile. */
  function putIn(stored: OverlayConversation): OverlayConversation | null {
    const { updatedAt, viewsVisited, messages } = conversation;
    const place = stored.messages.findIndex(({ turnId }) => turnId === question.turnId);
    if (place < 0 && isAsked) return null;
    const before =
      place < 0 ? withoutFailedTry(stored.messages, question.content) : stored.messages.slice(0, place);
    return {
      ...withMessages(stored, [...before, ...messages.slice(told.length - 1)]),
      updatedAt,
      viewsVisited,
    };
  }

  /** The reply as it is kept. Null when there is none, or when its conversation was deleted. */
  async function finish(): Promise<OverlayAssistantMessage | null> {
    if (isSilent() || !(await save())) return null;
    const reply = conversation.messages.at(-1);
    return reply?.role === 'assistant' ? reply : null;
  }

  function toMessage(timestamp: string): OverlayAssistantMessage {
    return {
      role: 'assistant',
      turnId: question.turnId,
      content: text,
      timestamp,
      ...options.reply,
      toolCalls,
      ...(toolCalls.length > 0 && { segments: cutReply(text, toolCalls) }),
      ...(thinking && { thinking }),
      ...(isNotice ? { isNotice } : !isWhole && { unfinished: true }),
      ...marks,
    };
  }

  /** A reply that neither said nor did anything is none. */
  const isSilent = () => !text.trim() && toolCalls.length === 0;

  return {
    add,
    restart,
    setNotice,
    mark,
    complete,
    save,
    finish,
    isSilent,
    isNotice: () => isNotice,
    read: () => ({ text, toolCalls }),
    conversation: () => conversation,
  };
}
