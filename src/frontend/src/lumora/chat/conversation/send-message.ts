import { loadAnswer } from '#lib/server/use-answer.js';
import { announce } from '#lib/window/announce.js';
import { useNavigation } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import type { OverlayStreamEvent, OverlayStreamRequest } from '#shared/lumora/lumora-chat.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { readViewContext } from '../view-context.js';
import { addToReply } from './add-to-reply.js';
import {
  adoptConversation,
  beginReply,
  dateQuestion,
  dropEarlierMessages,
  endReply,
  replaceReply,
  type ShownReply,
  showFailure,
  showReply,
  updateCalls,
  useConversation,
} from './lumora-conversation.js';
import { openReply } from './open-reply.js';
import type { OverlayReply } from './overlay-message.js';
import { relayCanvasChange } from './relay-canvas-change.js';
import { relayEdits, relayUnseenEdit } from './relay-edits.js';
import { CONVERSATIONS_PATH, readStoppedReply, settleTools } from './settle-tools.js';
import { showChanges } from './show-changes.js';
import { createThinkingBuffer } from './thinking-buffer.js';

/**
 * Sends what the user has written, and shows the reply while it comes. Never rejects: the panel tells of failures. False
 * when one has left nothing of the reply.
 */
export async function sendMessage(
  message: string,
  attachedImage: { dataUrl: string; mimeType: string } | null,
): Promise<boolean> {
  const { currentView } = useNavigation.getState();
  const { conversationId } = useConversation.getState();
  const turnId = crypto.randomUUID();
  const said = { turnId, timestamp: new Date().toISOString(), viewAtTime: currentView };
  const image = attachedImage && { attachedImage: { mimeType: attachedImage.mimeType } };
  const reply: OverlayReply = { role: 'assistant', content: '', ...said, toolCalls: [] };
  const shown = beginReply({ role: 'user', content: message, ...said, ...image }, reply);
  raise('kestrelbay:request-view-context-republish');
  const viewContext = readViewContext();
  const request = { conversationId, message, turnId, currentView, viewContext, attachedImage };
  return playReply(request, reply, shown);
}

async function playReply(
  request: OverlayStreamRequest,
  beginning: OverlayReply,
  { signal, isShown }: ShownReply,
): Promise<boolean> {
  let reply = beginning;
  let conversationId = request.conversationId ?? '';
  let hasFailed = false;
  const take = (event: OverlayStreamEvent) => {
    reply = addToReply(reply, event);
    if (isShown()) showReply(reply);
  };
  const thinking = createThinkingBuffer((text) => signal.aborted || take({ type: 'thinking-delta', text }));
  try {
    for await (const event of openReply(request, signal)) {
      if (signal.aborted) break;
      if (event.type === 'thinking-delta') {
        thinking.add(event.text);
        continue;
      }
      thinking.flush();
      take(event);
      relayEdits(event);
      if (event.type === 'tool-result') showChanges(event.tool.name);
      if ('changeId' in event) void relayCanvasChange(event);
      if (event.type === 'error') {
        hasFailed = true;
        if (isShown()) showFailure(event.error || 'Stream error');
      }
      if (event.type === 'start' || event.type === 'end') {
        const isAnother = conversationId !== '' && conversationId !== event.conversationId;
        conversationId = event.conversationId;
        if (!isShown()) continue;
        adoptConversation(conversationId);
        if (isAnother) dropEarlierMessages();
        if (event.type === 'start') dateQuestion(event.askedAt);
      }
    }
    thinking.flush();
  } catch (error) {
    if (!signal.aborted) {
      hasFailed = true;
      reply = { ...reply, unfinished: true };
      if (isShown()) showReply(reply);
      if (isShown()) showFailure(errorMessage(error) || 'Send failed');
    }
  }
  if (isShown()) {
    endReply();
    // The reply itself is no live region: each piece of it would be read.
    if (!hasFailed && !signal.aborted) announce('Lumora has answered.');
  }
  // Known before it is shown: a list that moves below the pointer opens the wrong one.
  void loadAnswer(CONVERSATIONS_PATH).catch(() => {});

  if (signal.aborted) {
    const shown = reply;
    reply = { ...shown, stopped: true };
    replaceReply(shown, reply);
  }
  const openCalls = reply.toolCalls.filter(({ status }) => status === 'pending');
  if (signal.aborted && conversationId && openCalls.length === 0) {
    const kept = await readStoppedReply(conversationId, reply.turnId);
    if (kept) replaceReply(reply, kept);
  }
  if (openCalls.length === 0) return !hasFailed || reply.content !== '' || reply.toolCalls.length > 0;
  const settledCalls = await settleTools(conversationId, openCalls);
  updateCalls(settledCalls);
  for (const call of settledCalls) {
    relayUnseenEdit(call);
    showChanges(call.name);
  }
  return true;
}
