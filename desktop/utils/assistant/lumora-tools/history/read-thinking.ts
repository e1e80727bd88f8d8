import type { OverlayAssistantMessage } from '#shared/lumora/lumora-chat.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { ConversationStore } from '../../lumora-conversations/conversation-store.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { LumoraTool } from '../tool-types.js';

const MAX_TRACES = 12;
/** No further trace is taken once there are as many letters. */
const MAX_CHARS = 20_000;
const MAX_TRACE_LENGTH = 6000;
const EXCERPT_LENGTH = 160;

const NOTE =
  "Drawer opened deliberately. These are summarized traces — a separate model's abridgment of a narration of reasoning. Evidence, not gospel.";
const NO_TRACES =
  'No thinking traces in this conversation — it may predate thinking preservation (2026-06-10), or thinking display was off for these turns.';

export function createThinkingReader({
  readConversation,
}: Pick<ConversationStore, 'readConversation'>): LumoraTool['run'] {
  return async function readOwnThinking(args, { conversation: current }) {
    const id = readText(args, 'conversationId');
    if (!/^gc_\w+$/.test(id)) {
      throw new ToolError('conversationId must be a gc_* id — find one via search_global_chats first.');
    }
    const conversation = id === current.id ? current : await readConversation(id).catch(() => null);
    if (!conversation) throw new ToolError(`Conversation ${id} not found.`);

    const thoughts = conversation.messages.flatMap((message, messageIndex) =>
      message.role === 'assistant' && textOf(message.thinking).trim()
        ? [{ message, messageIndex, thinking: shorten(textOf(message.thinking).trim()) }]
        : [],
    );
    const wanted = Number.isInteger(args.messageIndex) ? args.messageIndex : undefined;
    const traces = takeTraces(
      thoughts.filter(({ messageIndex }) => wanted === undefined || messageIndex === wanted),
    );
    return {
      conversationId: conversation.id,
      conversationTitle: conversation.title || 'Untitled chat',
      thinkingBearingTurns: thoughts.length,
      returned: traces.length,
      truncated: wanted === undefined && thoughts.length > traces.length,
      note: traces.length > 0 ? NOTE : NO_TRACES,
      traces,
    };
  };
}

type Thought = { message: OverlayAssistantMessage; messageIndex: number; thinking: string };

function takeTraces(thoughts: Thought[]) {
  let length = 0;
  return thoughts
    .slice(0, MAX_TRACES)
    .filter(({ thinking }) => {
      const isTaken = length < MAX_CHARS;
      length += thinking.length;
      return isTaken;
    })
    .map(({ message, messageIndex, thinking }) => ({
      messageIndex,
      timestamp: message.timestamp ?? null,
      model: message.model ?? null,
      replyExcerpt: cutText(textOf(message.content), EXCERPT_LENGTH),
      thinking,
    }));
}

function shorten(thinking: string): string {
  return shortenText(thinking, MAX_TRACE_LENGTH, '… [trace clipped]');
}
