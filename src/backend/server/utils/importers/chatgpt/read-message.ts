import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { addFileNames } from '../attached-files.js';
import { extractMessageContent } from './message-content.js';
import { readPassages, type SideWindow } from './side-window.js';
import { tidyAnswer } from './tidy-answer.js';

/** What somebody said in a conversation, or a tool answered. */
export type ChatGptMessage = {
  id: string;
  role: string;
  text: string;
  /** What earlier versions have stored of it, where that may have been less. */
  earlierText?: string;
  contentType: string;
  model: string;
  source: JsonRecord;
};

/** Nothing for what nobody said or that holds no text. */
export function readMessage(
  source: JsonRecord,
  conversation: JsonRecord,
  readSideWindow: SideWindow,
): ChatGptMessage | undefined {
  const { author, content: givenContent } = source;
  const role = textOf(recordOf(author).role);
  if (!author || role === 'system') return undefined;
  const content = recordOf(givenContent);
  const text = readText(role, content, source, readSideWindow);
  if (!text) return undefined;
  return {
    id: textOf(source.id),
    role,
    text,
    ...(isForSideWindow(source) && { earlierText: readPassages(textOf(content.text)) }),
    contentType: textOf(content.content_type),
    model: readModel(role, source, conversation),
    source,
  };
}

function readText(
  role: string,
  content: JsonRecord,
  source: JsonRecord,
  readSideWindow: SideWindow,
): string | undefined {
  const recipient = textOf(source.recipient) || 'all';
  const written = isForSideWindow(source) && readSideWindow(textOf(content.text));
  if (written) return written;
  // Standing instructions, and what the model and its tools tell each other: the user saw only the code among it.
  const isHidden = recordOf(source.metadata).is_visually_hidden_from_conversation === true;
  if (isHidden || (recipient !== 'all' && content.content_type !== 'code')) return undefined;
  const text = extractMessageContent(content);
  if (role === 'user') return addFileNames(text ?? '', listFileNames(source, text));
  return role === 'assistant' && text ? tidyAnswer(text, recordOf(source.metadata)) : text;
}

function isForSideWindow({ recipient }: JsonRecord): boolean {
  return textOf(recipient).startsWith('canmore.');
}

/** Pictures stand in the text already, unless there is none. */
function listFileNames({ metadata }: JsonRecord, text: string | undefined): string[] {
  return listOf(recordOf(metadata).attachments)
    .map(recordOf)
    .filter(({ mime_type, mimeType }) => !text || !textOf(mime_type ?? mimeType).startsWith('image/'))
    .map(({ name }) => textOf(name) || 'file');
}

function readModel(role: string, { metadata, recipient }: JsonRecord, conversation: JsonRecord): string {
  const { model_slug, recipient: olderRecipient } = recordOf(metadata);
  return (
    textOf(model_slug) ||
    (role === 'assistant' && textOf(conversation.default_model_slug)) ||
    textOf(olderRecipient) ||
    textOf(recipient) ||
    'unknown'
  );
}
