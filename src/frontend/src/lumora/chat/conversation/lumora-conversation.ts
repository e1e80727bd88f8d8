import { create } from 'zustand';
import { ApiError, getJson } from '#lib/server/api.js';
import { explainFailure, explainReason } from '#lib/server/explain-failure.js';
import { followTopic } from '#lib/window/window-topics.js';
import {
  type OverlayConversationAnswer,
  type OverlayToolCall,
  type OverlayUserMessage,
  withoutFailedTry,
} from '#shared/lumora/lumora-chat.js';
import { keepActiveConversation, readActiveConversation } from './active-conversation.js';
import { withCalls } from './add-to-reply.js';
import type { OverlayChatMessage, OverlayReply } from './overlay-message.js';
import { revealMore } from './paced-reveal.js';
import { conversationPath } from './settle-tools.js';

type LumoraConversation = {
  /** Null until the server has begun to keep it. */
  conversationId: string | null;
  messages: OverlayChatMessage[];
  /** The last reply is here as far as it has come, and shows up at a pace that one can follow. */
  shownLength: number;
  isStreaming: boolean;
  error: string | null;
  /** All conversations are shown in place of this one. */
  isFinderShown: boolean;
};

const EMPTY = {
  messages: [],
  shownLength: Number.POSITIVE_INFINITY,
  isStreaming: false,
  error: null,
  isFinderShown: false,
};

/** The conversation in the assistant's panel. It goes on while the panel is closed. */
export const useConversation = create<LumoraConversation>(() => ({
  ...EMPTY,
  conversationId: readActiveConversation(),
}));

const { getState, setState } = useConversation;

/** Whatever is under way for this conversation ends when another one takes its place. */
let running: AbortController | null = null;
let loading: AbortController | null = null;
let frame = 0;

/** Shows the user's message and the reply to come. What it returns is aborted once nobody wants more of that reply. */
export function beginReply(message: OverlayUserMessage, reply: OverlayReply): AbortSignal {
  loading?.abort();
  running = new AbortController();
  setState(({ messages }) => ({
    messages: [...withoutFailedTry(messages, message.content), message, reply],
    shownLength: 0,
    isStreaming: true,
    error: null,
    isFinderShown: false,
  }));
  return running.signal;
}

/** Shows the reply under way as it is by now. */
export function showReply(reply: OverlayReply): void {
  setState(({ messages, shownLength }) => ({
    messages: [...messages.slice(0, -1), reply],
    // Where another reply begins in its place, that shows from its start.
    shownLength: Math.min(shownLength, reply.content.length),
  }));
  revealPendingText();
}

/** What has come of the reply stays, and goes on showing up. */
export function stopReply(): void {
  running?.abort();
  endReply();
}

export function endReply(): void {
  running = null;
  setState({ isStreaming: false });
}

/** Shows a reply as it is kept, once that is more than has come of it. Nothing where it shows no longer. */
export function replaceReply(shown: OverlayReply, kept: OverlayReply): void {
  setState(({ messages }) => ({
    messages: messages.map((message) => (message === shown ? kept : message)),
  }));
  revealPendingText();
}

/** Shows the newest of these tools, also in replies that are no longer the last. */
export function updateCalls(calls: OverlayToolCall[]): void {
  setState(({ messages }) => ({
    messages: messages.map((message) => {
      if (message.role === 'user') return message;
      const newest = message.toolCalls.map((call) => calls.find(({ id }) => id === call.id) ?? call);
      return newest.some((call, index) => call !== message.toolCalls[index])
        ? withCalls(message, newest)
        : message;
    }),
  }));
}

export function showChatFinder(isFinderShown: boolean): void {
  setState({ isFinderShown });
}

export function showFailure(error: string): void {
  setState({ error: explainReason(error) });
}

/** The server keeps the conversation under this name from now on. */
export function adoptConversation(conversationId: string): void {
  keepActiveConversation(conversationId);
  setState({ conversationId });
}

export function startNewConversation(): void {
  stopReply();
  loading?.abort();
  keepActiveConversation(null);
  setState({ ...EMPTY, conversationId: null });
}

/** What is shown stays until the other conversation is here: a message must not go where its writer does not look. */
export async function loadConversation(id: string): Promise<void> {
  loading?.abort();
  loading = new AbortController();
  const { signal } = loading;
  setState({ error: null, isFinderShown: false });
  try {
    const { conversation } = await getJson<OverlayConversationAnswer>(conversationPath(id), { signal });
    if (signal.aborted) return;
    stopReply();
    adoptConversation(id);
    setState({ ...EMPTY, messages: conversation.messages });
  } catch (error) {
    if (signal.aborted) return;
    if (error instanceof ApiError && error.status === 404) startNewConversation();
    else showFailure(explainFailure(error, 'The conversation could not be opened'));
  }
}

/** Shows the conversation from before the window was reloaded. */
export function resumeConversation(): void {
  const { conversationId, messages } = getState();
  if (conversationId && messages.length === 0) void loadConversation(conversationId);
}

/**
 * Shows what is said in the conversation in other windows, while it is said. What has come here stays as it is: the server
 * may know less of it. Returns how to end.
 */
export function followConversation(): () => void {
  const look = async () => {
    const { conversationId, isStreaming } = getState();
    if (!conversationId || isStreaming) return;
    const answer = await getJson<OverlayConversationAnswer>(conversationPath(conversationId)).catch(
      () => null,
    );
    const now = getState();
    const messages = answer?.conversation.messages ?? [];
    if (now.conversationId !== conversationId || now.isStreaming || !hasMore(messages, now.messages)) return;
    const shown = now.messages[messages.length - 1]?.content.length ?? 0;
    setState({ messages, shownLength: Math.min(now.shownLength, shown) });
    revealPendingText();
  };
  return followTopic('changed-answers', {
    onStart: () => void look(),
    onEvent({ beginnings }) {
      const path = conversationPath(getState().conversationId ?? '');
      if (beginnings.includes(path)) void look();
    },
  });
}

function hasMore(messages: readonly OverlayChatMessage[], known: readonly OverlayChatMessage[]): boolean {
  const last = known.at(-1);
  const same = messages[known.length - 1];
  if (messages.length !== known.length || !same) return messages.length > known.length;
  return same.content.length > last!.content.length || countEnded(same) > countEnded(last!);
}

function countEnded(message: OverlayChatMessage): number {
  return message.role === 'user' ? 0 : message.toolCalls.filter(({ status }) => status !== 'pending').length;
}

/** Goes on frame by frame until all that has come is shown. */
function revealPendingText(): void {
  if (frame !== 0) return;
  frame = requestAnimationFrame(() => {
    frame = 0;
    const { messages, shownLength } = getState();
    const length = messages.at(-1)?.content.length ?? 0;
    if (shownLength >= length) return;
    setState({ shownLength: revealMore(length, shownLength) });
    revealPendingText();
  });
}
