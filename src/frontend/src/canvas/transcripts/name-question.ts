import { withoutPictureNotes } from '#lib/words/readable-memory.js';
import { readableMessage } from '#shared/chat/continuation.js';

/** Imported questions begin with a line for each of their pictures, which would be the name of all of them. */
export function nameQuestion(message: string): string {
  return withoutPictureNotes(readableMessage(message)).trim() || (message && 'Picture');
}
