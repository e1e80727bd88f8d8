import { nameAuthor } from '#shared/graph/message-author.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';

/** A question in one line. What an AI has asked does not pass for the user's own words. */
export function previewQuestion(text: string, author = '', maxLength?: number): string {
  const asker = author && nameAuthor(author);
  const question = (asker ? toPreview : toTypedPreview)(text, maxLength);
  return asker && question ? `${asker}: ${question}` : question;
}
