import { withoutPictureNotes } from '#lib/words/readable-memory.js';
import { readableMessage } from '#shared/chat/continuation.js';
import { withoutEmphasis } from '#shared/markdown/emphasis.js';

/** Imported questions begin with a line for each of their pictures, which would be the name of all of them. */
export function nameQuestion(message: string): string {
  return withoutEmphasis(withoutPictureNotes(readableMessage(message)).trim()) || (message && 'Picture');
}
