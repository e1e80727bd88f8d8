/*
 * Turns the untyped body of a request into a checked turn, and that turn into the user's entry for
 * a conversation. Only the message is required; the other fields fall back to something or stay
 * undefined, so later code deals with a single shape.
 */
import { randomUUID } from 'node:crypto';
import type { OverlayQuestion } from '#shared/lumora/lumora-chat.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readTextField } from '../../utils/models/chat/chat-messages.js';

/** What the panel asks for, as far as it is in order. */
export type TurnRequest = {
  conversationId: string;
  /** Just as the user wrote it. */
  message: string;
  turnId: string;
  currentView?: string;
  viewContext: JsonRecord;
  attachedImage?: { dataUrl: string; mimeType: string };
  currentProjectId?: string;
};

export function readTurnRequest(body: unknown): TurnRequest {
  const { conversationId, message, turnId, currentView, viewContext, attachedImage, currentProjectId } =
    recordOf(body);
  // Trimming serves the test alone: a message of blanks is refused, while " hi " goes on with its
  // blanks.
  if (typeof message !== 'string' || !message.trim()) throw new Error('message is required');
  return {
    conversationId: textOf(conversationId),
    message,
    // Programs that write in the user's place name none.
    turnId: textOf(turnId) || randomUUID(),
    currentView: readTextField(currentView),
    viewContext: recordOf(viewContext),
    attachedImage: readImage(attachedImage),
    currentProjectId: readTextField(currentProjectId),
  };
}

export function toUserMessage(request: TurnRequest, timestamp: string): OverlayQuestion {
  const { message, turnId, currentView, viewContext, attachedImage } = request;
  // The entry keeps the image's type but not its data, and an empty view context is left out
  // altogether.
  return {
    role: 'user',
    turnId,
    content: message,
    timestamp,
    viewAtTime: currentView ?? null,
    ...(Object.keys(viewContext).length > 0 && { viewContext }),
    ...(attachedImage && { attachedImage: { mimeType: attachedImage.mimeType } }),
  };
}

function readImage(image: unknown): TurnRequest['attachedImage'] {
  // Without a non-empty data URL there is no image, whatever else the object holds.
  if (!isRecord(image) || typeof image.dataUrl !== 'string' || !image.dataUrl) return undefined;
  return { dataUrl: image.dataUrl, mimeType: readTextField(image.mimeType) ?? 'image/png' };
}
