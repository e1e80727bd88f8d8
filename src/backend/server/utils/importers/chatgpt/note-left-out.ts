import type { LeftOutNotes } from '#shared/imports/left-out.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ChatGptMessage } from './read-message.js';

/**
 * What ChatGPT knew of the user stands between the messages, where nobody said it: their standing instructions, again in each
 * chat, and what it was to remember.
 */
export function createRememberedNotes(leftOut: LeftOutNotes) {
  const known = new Set<string>();
  return function noteRemembered({ mapping }: JsonRecord): void {
    for (const node of Object.values(recordOf(mapping))) {
      const { recipient, content, metadata } = recordOf(recordOf(node).message);
      const { content_type, parts, user_profile, user_instructions } = recordOf(content);
      const isHidden = recordOf(metadata).is_visually_hidden_from_conversation === true;
      const isInstruction = isHidden && content_type === 'user_editable_context';
      if (!isInstruction && (recipient !== 'bio' || content_type !== 'text')) continue;
      const text = [user_profile, user_instructions, ...listOf(parts)].map(textOf).join('\n').trim();
      if (text && !known.has(text)) leftOut.note('remembered');
      known.add(text);
    }
  };
}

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
