import { create } from 'zustand';
import { ApiError, getJson } from '#lib/server/api.js';
import { explainFailure, explainReason } from '#lib/server/explain-failure.js';
import { followTopic } from '#lib/window/window-topics.js';
import {
  type OverlayConversationAnswer,
  type OverlayToolCall,
  type OverlayUserMessage,
  withoutFailedTry,
  withoutForgotten,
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
  /** The message that the user has looked for. */
  found: { at: string } | null;
  /** The last reply is here as far as it has come, and shows up at a pace that one can follow. */
  shownLength: number;
  isStreaming: boolean;
  error: string | null;
  /** All conversations are shown in place of this one. */
  isFinderShown: boolean;
};

const DELETED = 'This chat was deleted. Lumora no longer knows what was said in it.';
const BEGUN_ANEW =
  'The chat before this was deleted, or its file cannot be read. Lumora knows nothing of it here: this is a new chat.';

const EMPTY = {
  messages: [],
  found: null,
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

/** The reply that shows. Another conversation may take its place: then it comes to its end unseen. */
let running: AbortController | null = null;
let loading: AbortController | null = null;
let frame = 0;

export type ShownReply = {
  /** Aborted once nobody wants more of the reply. */
  signal: AbortSignal;
  /** False once another conversation is shown. */
  isShown(): boolean;
};

/** Shows the user's message and the reply to come. */
export function beginReply(message: OverlayUserMessage, reply: OverlayReply): ShownReply {
  loading?.abort();
  const controller = new AbortController();
  running = controller;
  setState(({ messages }) => ({
    messages: [...withoutFailedTry(messages, message.content), message, reply],
    found: null,
    shownLength: 0,
    isStreaming: true,
    error: null,
    isFinderShown: false,
  }));
  return { signal: controller.signal, isShown: () => running === controller };
}

/** By the time under which the server keeps a question, a search finds it again. */
export function dateQuestion(timestamp: string): void {
  setState(({ messages }) => {
    const question = messages.findLast(({ role }) => role === 'user');
    return {
      messages: messages.map((message) => (message === question ? { ...message, timestamp } : message)),
    };
  });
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

/** For a conversation that the server does not have any more. What the user is writing stays. */
function leaveDeleted(): void {
  startNewConversation();
  setState({ error: DELETED });
}

/** Where the server has begun another one for the question just sent. */
export function dropEarlierMessages(): void {
  setState(({ messages }) => ({ messages: messages.slice(-2), error: BEGUN_ANEW }));
}

/**
 * What is shown stays until the other conversation is here: a message must not go where its writer does not look. A reply
 * that is still being written goes on in its own conversation.
 */
export async function loadConversation(id: string, foundAt?: string): Promise<void> {
  const found = foundAt === undefined ? null : { at: foundAt };
  loading?.abort();
  if (running && id === getState().conversationId) {
    setState({ isFinderShown: false, found });
    return;
  }
  loading = new AbortController();
  const { signal } = loading;
  setState({ error: null, isFinderShown: false });
  try {
    const { conversation } = await getJson<OverlayConversationAnswer>(conversationPath(id), { signal });
    if (signal.aborted) return;
    endReply();
    adoptConversation(id);
    setState({ ...EMPTY, messages: conversation.messages, found });
  } catch (error) {
    if (signal.aborted) return;
    if (!isGone(error)) showFailure(explainFailure(error, 'The conversation could not be opened'));
    else if (id === getState().conversationId) leaveDeleted();
    else showFailure('This chat was deleted.');
  }
}

/** Shows the conversation from before the window was reloaded. */
export function resumeConversation(): void {
  const { conversationId, messages } = getState();
  if (conversationId && messages.length === 0) void loadConversation(conversationId);
}

/**
 * Shows what is said in the conversation in other windows, while it is said. What has come here stays as it is: the server
 * may know less of it. Only what the user has deleted goes. Returns how to end.
 */
export function followConversation(): () => void {
  let hasChangedMeanwhile = false;

  const look = async ({ takesMore }: { takesMore: boolean }) => {
    const { conversationId, isStreaming } = getState();
    if (isStreaming) hasChangedMeanwhile = true;
    if (!conversationId || isStreaming) return;
    const answer = await getJson<OverlayConversationAnswer>(conversationPath(conversationId)).catch(
      (error) => (isGone(error) ? 'gone' : null),
    );
    const now = getState();
    if (!answer || now.conversationId !== conversationId || now.isStreaming) return;
    if (answer === 'gone') {
      leaveDeleted();
      return;
    }
    const { messages } = answer.conversation;
    const known = withoutForgotten(now.messages, answer.forgotten);
    if (known.length < now.messages.length) {
      setState({ messages: known, found: null, shownLength: Number.POSITIVE_INFINITY });
    }
    if (!takesMore || !hasMore(messages, known)) return;
    const shown = known[messages.length - 1]?.content.length ?? 0;
    setState({ messages, shownLength: Math.min(getState().shownLength, shown) });
    revealPendingText();
  };

  const stopWaiting = useConversation.subscribe(({ isStreaming }) => {
    if (isStreaming || !hasChangedMeanwhile) return;
    hasChangedMeanwhile = false;
    // The server may still be writing down how a stopped reply has ended.
    void look({ takesMore: false });
  });
  const stopFollowing = followTopic('changed-answers', {
    onStart: () => void look({ takesMore: true }),
    onEvent({ beginnings }) {
      const path = conversationPath(getState().conversationId ?? '');
      if (beginnings.includes(path)) void look({ takesMore: true });
    },
  });
  return () => {
    stopWaiting();
    stopFollowing();
  };
}

const isGone = (error: unknown) => error instanceof ApiError && error.answer.isDeleted === true;

function hasMore(messages: readonly OverlayChatMessage[], known: readonly OverlayChatMessage[]): boolean {
  const last = known.at(-1);
  const same = messages[known.length - 1];
  if (messages.length !== known.length || !same) return messages.length > known.length;
  if (isUnfinished(last!) && !isUnfinished(same) && same.content.length === last!.content.length) return true;
  return same.content.length > last!.content.length || countEnded(same) > countEnded(last!);
}

const isUnfinished = (message: OverlayChatMessage) =>
  message.role === 'assistant' && message.unfinished === true;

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
