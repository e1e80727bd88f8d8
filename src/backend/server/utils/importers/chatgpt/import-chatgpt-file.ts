/*
 * Looks at what was uploaded and takes one of two ways: an archive goes to the import of whole
 * exports, a single file is read here. For a single file, the survey gives the total, the reader
 * and the ids, and then each conversation is stored in turn, while counts, errors and what was
 * left out gather beside it. A conversation that fails is noted and the next one follows; a file
 * that cannot be read fails the import.
 */
import { openFileSource, type SourceFile } from '#base/archives/file-source.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { numberChat } from '#store/imports/numbered-chats.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImporterOptions, ImportSummary } from '../importer-contract.js';
import { extractImageRefs } from './image-refs.js';
import { importOpenAiExport } from './import-openai-export.js';
import { createRememberedNotes, noteLeftOut } from './note-left-out.js';
import { surveyConversations } from './read-conversations.js';
import type { TimedMessage } from './read-messages.js';
import { storeConversation } from './store-conversation.js';

const PROGRESS_STEP = 10;

/** Imports an uploaded conversations.json, or the ZIP that it came in. */
export async function importChatGptFile(path: string, options: ImporterOptions): Promise<ImportSummary> {
  // The source is opened only to learn its kind and its file; for an archive, `importOpenAiExport`
  // opens the path again by itself. The `await` on the returned import matters: without it, a
  // later rejection would pass by this `catch` and lack the prefix.
  try {
    const { kind, files, close } = await openFileSource(path);
    close();
    return await (kind === 'archive' ? importOpenAiExport(path, options) : importFile(files[0]!, options));
  } catch (error) {
    throw new Error(`Failed to import ChatGPT file: ${errorMessage(error)}`, { cause: error });
  }
}

async function importFile(file: SourceFile, options: ImporterOptions): Promise<ImportSummary> {
  const { onProgress, shouldCancel } = options;
  const memories = await openImportedMemories('chatgpt', options);
  const { total, read, findId } = await surveyConversations([file], (_file, error) => {
    throw error;
  });
  const errors: string[] = [];
  const leftOut = createLeftOut();
  const noteRemembered = createRememberedNotes(leftOut);
  let index = 0;
  /** Exports have empty records, too, and chats that were opened and never used. */
  let conversations = 0;
  let isCancelled = false;
  // Cancelling takes effect between conversations, so one that has begun is finished first.
  for await (const value of read(file)) {
    isCancelled = shouldCancel?.() ?? false;
    if (isCancelled) {
      onProgress?.(index, total, `Cancelled at ${index}/${total}`);
      break;
    }
    if (index % PROGRESS_STEP === 0) onProgress?.(index, total);
    let isUsed = false;
    try {
      // Tested before `recordOf`, so that a null entry is reported as an error and not taken for a
      // chat without messages.
      if (value === null) throw new TypeError('The conversation is empty');
      const conversation = recordOf(value);
      noteRemembered(conversation);
      // A conversation without an id of its own is numbered by its place in the file. `index`
      // therefore also moves on after a failure.
      const id = findId(conversation) ?? numberChat('chatGptFile', index);
      await storeConversation(conversation, id, memories, (message, conversationTags) => {
        // Set from within the callback, so a conversation counts once one of its messages gets
        // here, even if a later one fails.
        isUsed = true;
        noteLeftOut(message, leftOut);
        // They lie beside this file in the export.
        leftOut.note('pictures', { count: extractImageRefs(message.source).length });
        return describe(message, conversationTags);
      });
    } catch (error) {
      errors.push(`Conversation ${index}: ${errorMessage(error)}`);
    }
    if (isUsed) conversations += 1;
    index += 1;
  }
  if (!isCancelled) onProgress?.(total, total);
  // Runs after a cancelled import as well, before the counts are read for the summary.
  await memories.flush();
  return {
    ...memories.counts,
    conversations,
    errors,
    ...leftOut.summarize(),
    ...(isCancelled && { cancelled: true }),
  };
}

function describe({ role, model }: TimedMessage, conversationTags: string[]) {
  const speaker = role === 'assistant' ? 'assistant' : 'user';
  return {
    tags: [`speaker:${speaker}`, 'source:chatgpt', 'chatgpt_web', `model:${model}`, ...conversationTags],
  };
}
