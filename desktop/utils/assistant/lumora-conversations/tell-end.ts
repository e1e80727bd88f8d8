import { BROKEN_NOTE, STOPPED_NOTE } from '#shared/chat/half-answer.js';
import type { OverlayAssistantMessage } from '#shared/lumora/lumora-chat.js';

/** For whoever reads it without seeing the panel: half an answer may say the opposite of the whole. */
export function tellEnd({
  content,
  stopped,
  truncated,
  unfinished,
}: Pick<OverlayAssistantMessage, 'content' | 'stopped' | 'truncated' | 'unfinished'>): string {
  if (!content.trim() || !(stopped || truncated || unfinished)) return content;
  return content + (stopped ? STOPPED_NOTE : BROKEN_NOTE);
}
