import type { LeftOutNotes } from '#shared/imports/left-out.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ChatGptMessage } from './read-message.js';

/** Attached files come along by their names alone, and of a spoken message the words do. */
export function noteLeftOut({ source }: ChatGptMessage, leftOut: LeftOutNotes): void {
  for (const { name, mime_type, mimeType } of listOf(recordOf(source.metadata).attachments).map(recordOf)) {
    const type = textOf(mime_type ?? mimeType);
    // These are counted once it is known which of them are there.
    if (!type.startsWith('image/')) leftOut.noteFile(textOf(name));
  }
  const parts = listOf(recordOf(source.content).parts).map(recordOf);
  const sounds = parts.filter(
    ({ content_type }) =>
      textOf(content_type).includes('audio_') && textOf(content_type).endsWith('asset_pointer'),
  );
  leftOut.note('recordings', { count: sounds.length });
}
