import { cutText } from '../../../../../shared/cut-text.js';
import { errorMessage, isRecord, recordOf, textOf } from '../../../../../shared/unknown-values.js';
import { type FileSource, openFileSource } from '../../../../base/archives/file-source.js';
import { pickFiles } from '../export-files.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImportedMessageMemory, ImporterOptions, ImportSummary } from '../importer-contract.js';
import { findConversations } from './find-conversations.js';
import { type GrokMessage, readMessages } from './read-messages.js';

type GrokImportSummary = ImportSummary & { detectedFormat: string };

/** In the export of a Grok account, and in the archive of an X account. */
const CHATS_FILE = /(^|\/)(prod-grok-backend\.json|grok-chat-item(-part\d+)?\.js)$/i;

const PROGRESS_STEP = 25;
const MAX_TITLE = 60;

/** Imports a file of conversations, or the ZIP that it came in. */
export async function importGrokFile(path: string, options: ImporterOptions): Promise<GrokImportSummary> {
  const source = await openFileSource(path);
  return await importSource(source, options).finally(source.close);
}

async function importSource(source: FileSource, options: ImporterOptions): Promise<GrokImportSummary> {
  const files = pickFiles(source, CHATS_FILE);
  if (files.length === 0) throw new Error('The ZIP holds no conversations with Grok.');
  const memories = await openImportedMemories('grok', options);
  const { detectedFormat, total, read } = await findConversations(files);
  const errors: string[] = [];
  let conversations = 0;
  let index = 0;
  let isCancelled = false;

  for await (const entry of read()) {
    isCancelled = options.shouldCancel?.() ?? false;
    if (isCancelled) {
      options.onProgress?.(index, total, `Cancelled at ${index}/${total}`);
      break;
    }
    const { title, messages } = readConversation(entry, index);
    const importedBefore = memories.counts.imported;
    try {
      if (!messages) throw new Error('no messages found');
      await memories.addConversation(messages);
    } catch (error) {
      errors.push(`Conversation ${index} (${title}): ${errorMessage(error)}`);
    }
    if (memories.counts.imported > importedBefore) conversations += 1;
    index += 1;
    if (index % PROGRESS_STEP === 0 || index === total) options.onProgress?.(index, total);
  }
  await memories.flush();
  return {
    ...memories.counts,
    conversations,
    errors,
    detectedFormat,
    ...(isCancelled && { cancelled: true }),
  };
}

function readConversation(entry: unknown, index: number) {
  const conversation = recordOf(entry);
  const about = isRecord(conversation.conversation) ? conversation.conversation : conversation;
  const id = String(about.id || about.conversation_id || about.uuid || `grok_import_${index}`);
  const said = readMessages(conversation);
  const givenTitle = textOf(about.title) || textOf(about.name) || textOf(about.subject);
  const title = givenTitle.trim() || deriveTitle(said) || `Grok Conversation ${index + 1}`;
  const messages = said
    .filter(({ text }) => text.trim())
    .map(
      ({ role, text, timestamp }): ImportedMessageMemory => ({
        timestamp,
        type: 'grok_conversation',
        content: text,
        tags: [`speaker:${role}`, 'source:grok', 'model:grok', `conversation:${id}`, `title:${title}`],
        conversationId: id,
        conversationTitle: title,
      }),
    );
  return { title, messages: said.length > 0 ? messages : undefined };
}

function deriveTitle(messages: readonly GrokMessage[]): string {
  const question = messages.find(({ role }) => role === 'user')?.text ?? '';
  const title = cutText(question, MAX_TITLE).trim();
  return question.length > MAX_TITLE ? `${title}…` : title;
}
