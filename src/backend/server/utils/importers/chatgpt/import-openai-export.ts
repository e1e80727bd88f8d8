/*
 * Imports all conversation files of an export and brings the pictures along. Opening the export
 * yields the files and any errors met so far; a survey then gives the total, the reader and the
 * ids. Each conversation is stored with tags and picture references made per message, and the
 * copier of pictures is handed to the memories. Errors gather at three levels, survey, file and
 * conversation, and the import goes on after each. Both endings, finished and cancelled, flush the
 * memories before they sum up.
 */
import { dirname, join, posix } from 'node:path';
import type { OpenAiImport } from '#shared/imports/chat-imports.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { numberChat } from '#store/imports/numbered-chats.js';
import { IMPORTED_PICTURES } from '#store/pictures/picture-folders.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImporterOptions } from '../importer-contract.js';
import { openExportImages } from './export-images.js';
import { createRememberedNotes, noteLeftOut } from './note-left-out.js';
import { type ChatGptExport, openChatGptExport } from './open-export.js';
import { surveyConversations } from './read-conversations.js';
import type { TimedMessage } from './read-messages.js';
import { storeConversation } from './store-conversation.js';

type OpenAiImportSummary = Omit<OpenAiImport, 'success'>;

const PROGRESS_STEP = 5;

/** Imports a data export with its pictures: its folder, its ZIP, or one of its conversations files. */
export async function importOpenAiExport(
  path: string,
  options: ImporterOptions,
): Promise<OpenAiImportSummary> {
  const source = await openChatGptExport(path, dirname(options.baseMemoryPath));
  try {
    if (source.conversationFiles.length === 0) {
      throw new Error('No conversation files found in the specified directory.');
    }
    // Awaited here so that the `finally` closes the export only after the import has read all it
    // needs.
    return await importExport(source, options);
  } finally {
    await source.close();
  }
}

async function importExport(source: ChatGptExport, options: ImporterOptions): Promise<OpenAiImportSummary> {
  const { conversationFiles, files } = source;
  const { baseMemoryPath, onProgress, shouldCancel } = options;
  // Starts with what already went wrong while the export was opened, so the summary tells of that
  // too.
  const errors = [...source.errors];
  const images = await openExportImages(files, join(dirname(baseMemoryPath), IMPORTED_PICTURES, 'chatgpt'));
  const memories = await openImportedMemories('chatgpt', options, { bringPicture: images.bring });
  // Unlike the import of a single file, a file that fails in the survey is only noted, and the
  // others can still be imported.
  const { total, read, findId } = await surveyConversations(conversationFiles, (file, error) =>
    errors.push(`Failed to count ${posix.basename(file.path)}: ${errorMessage(error)}`),
  );
  const leftOut = createLeftOut();
  const noteRemembered = createRememberedNotes(leftOut);
  const contentTypeCounts: Record<string, number> = {};
  let begun = 0;
  /** Exports have empty records, too, and chats that were opened and never used. */
  let conversations = 0;

  for (const file of conversationFiles) {
    // A file that breaks off while being read loses its remaining conversations only; those before
    // it stay, and the next file follows.
    try {
      for await (const value of read(file)) {
        if (shouldCancel?.()) return await cancel();
        await importConversation(value);
      }
    } catch (error) {
      errors.push(`Failed to parse ${posix.basename(file.path)}: ${errorMessage(error)}`);
    }
  }
  // The order matters: the pictures are counted after the flush, when the memories are done with
  // them.
  await memories.flush();
  onProgress?.(total, total, 'Import complete');
  const imagesCopied = memories.countPictures().copied;
  return { ...summarize(), files: conversationFiles.length, imagesCopied };

  async function importConversation(value: unknown): Promise<void> {
    // Counts from 1 and across all files, failed conversations included. It serves for progress,
    // for error messages and for the number of a chat without an id.
    begun += 1;
    let isUsed = false;
    const conversation = recordOf(value);
    const title = `"${textOf(conversation.title) || 'Untitled'}"`;
    // Reports every fifth conversation and the last one: with 12 of them, at 5, 10 and 12.
    if (begun % PROGRESS_STEP === 0 || begun === total) {
      onProgress?.(begun, total, `Processing conversation ${begun}/${total}: ${title}`);
    }
    try {
      if (value === null) throw new TypeError('The conversation is empty');
      const id = findId(conversation) ?? numberChat('chatGpt', begun);
      noteRemembered(conversation);
      const gptId = textOf(conversation.conversation_template_id);
      const gptTags = gptId ? [`gpt_id:${gptId}`] : [];
      await storeConversation(conversation, id, memories, (message, conversationTags) => {
        // Reached per message, so empty records and unused chats never set it and stay out of
        // `conversations`.
        isUsed = true;
        noteLeftOut(message, leftOut);
        const { contentType } = message;
        contentTypeCounts[contentType] = (contentTypeCounts[contentType] ?? 0) + 1;
        return {
          tags: [...messageTags(message), ...conversationTags, ...gptTags],
          data: images.describe(message),
        };
      });
    } catch (error) {
      errors.push(`Conversation ${begun} (${title}): ${errorMessage(error)}`);
    }
    if (isUsed) conversations += 1;
  }

  async function cancel(): Promise<OpenAiImportSummary> {
    await memories.flush();
    onProgress?.(begun, total, `Cancelled at ${begun}/${total}`);
    return { ...summarize(), cancelled: true };
  }

  // Does more than read: it also notes the missing pictures as left out. Each ending therefore
  // calls it once, after its flush.
  function summarize() {
    leftOut.note('pictures', { count: memories.countPictures().missing });
    return { ...memories.counts, conversations, errors, contentTypeCounts, ...leftOut.summarize() };
  }
}

/**
 * Keeps "tool" as a speaker of its own; a role other than "assistant" or "tool" is tagged as the
 * user.
 */
function messageTags({ role, model, contentType }: TimedMessage): string[] {
  const speaker = role === 'assistant' || role === 'tool' ? role : 'user';
  return [
    `speaker:${speaker}`,
    'source:chatgpt',
    'chatgpt_web',
    `model:${model}`,
    `content_type:${contentType}`,
  ];
}
