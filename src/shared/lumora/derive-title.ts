import { withoutEmphasis } from '../markdown/emphasis.js';
import { cutText } from '../texts/cut-text.js';
import { toLine } from '../texts/to-line.js';

export const UNNAMED_CHAT = 'Lumora chat';

const MAX_LENGTH = 60;
/** A last word that begins before this would leave too little of the title. */
const MIN_LENGTH = 30;

/** The first words of a conversation name it. */
export function deriveTitle(message: string): string {
  const text = withoutEmphasis(toLine(message));
  if (text.length <= MAX_LENGTH) return text || UNNAMED_CHAT;
  const start = cutText(text, MAX_LENGTH);
  const lastBlank = start.lastIndexOf(' ');
  return `${lastBlank > MIN_LENGTH ? start.slice(0, lastBlank) : start}…`;
}
