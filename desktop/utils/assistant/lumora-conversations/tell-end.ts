import type { OverlayAssistantMessage } from '#shared/lumora/lumora-chat.js';

/** For whoever reads it without seeing the panel: half an answer may say the opposite of the whole. */
export function tellEnd({
  content,
  stopped,
  truncated,
  unfinished,
}: Pick<OverlayAssistantMessage, 'content' | 'stopped' | 'truncated' | 'unfinished'>): string {
  if (!content.trim() || !(stopped || truncated || unfinished)) return content;
  return `${content}\n\n(${stopped ? 'The user stopped this answer here' : 'This answer broke off here'}: its end is missing.)`;
}
