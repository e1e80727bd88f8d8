import { cutReply } from '#shared/lumora/lumora-chat.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { OverlayReply } from './overlay-message.js';

const MOST_PER_FRAME = 6;
/** What waits is shown within so many frames, as long as that is not too fast to look like typing. */
const FRAMES_TO_CATCH_UP = 14;

/** How much of a text shows one frame later. */
export function revealMore(length: number, shownLength: number): number {
  const waiting = length - shownLength;
  return shownLength + Math.min(MOST_PER_FRAME, Math.ceil(waiting / FRAMES_TO_CATCH_UP));
}

/** The beginning of a reply, with the tools that were called within it. */
export function showBeginning(reply: OverlayReply, length: number): OverlayReply {
  if (length >= reply.content.length) return reply;
  const content = cutText(reply.content, length);
  const reached = reply.toolCalls.filter(({ textPosAtCall }) => textPosAtCall <= length);
  return { ...reply, content, ...(reply.segments && { segments: cutReply(content, reached) }) };
}
