/*
 * Imports conversations with Grok, from an account export or an X archive, as memories. The files
 * of chats are picked from the source and their conversations taken one at a time: each is turned
 * into messages with a title, an id and references to pictures, then stored. One that fails adds a
 * line to the errors and the loop goes on, but a source without such files ends the import.
 * Messages know pictures by id while the copier asks by file name, so two maps lead to the same
 * files.
 */
import { posix } from 'node:path';
import { type FileSource, openFileSource, type SourceFile } from '#base/archives/file-source.js';
import { createLeftOut, type LeftOutNotes } from '#shared/imports/left-out.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { numberChat } from '#store/imports/numbered-chats.js';
import { createPictureCopier } from '../copy-pictures.js';
import { pickFiles } from '../export-files.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImportedMessageMemory, ImporterOptions, ImportSummary } from '../importer-contract.js';
import { findConversations } from './find-conversations.js';
import { type GrokMessage, readMessages } from './read-messages.js';

type Pictures = ReadonlyMap<string, { name: string; file: SourceFile }>;
type GrokImportSummary = ImportSummary & { detectedFormat: string };

/** In the export of a Grok account, and in the archive of an X account. */
const CHATS_FILE = /(^|\/)(prod-grok-backend\.json|grok-chat-item(-part\d+)?\.js)$/i;

/** The files of chats held on X. Their names end in the id by which a message knows them. */
const MEDIA_FILE = /(?:^|\/)grok_chat_media\/(?:[^/]*-)?(\d+)\.(?:avif|gif|jpe?g|png|webp)$/i;

/**
 * With 60 conversations, progress is told at 25, 50 and 60.
 */
const PROGRESS_STEP = 25;
const MAX_TITLE = 60;

/** Imports a file of conversations, or the ZIP that it came in. */
export async function importGrokFile(path: string, options: ImporterOptions): Promise<GrokImportSummary> {
  const source = await openFileSource(path);
  // The source has to stay open until the import has settled, as conversations are still read from
  // it along the way.
  return await importSource(source, options).finally(source.close);
}

async function importSource(source: FileSource, options: ImporterOptions): Promise<GrokImportSummary> {
  const files = pickFiles(source, CHATS_FILE);
  if (files.length === 0) throw new Error('The ZIP holds no conversations with Grok.');
  const pictures = findPictures(source);
  const media = new Map([...pictures.values()].map(({ name, file }) => [name, file]));
  const bringPicture = createPictureCopier({
    source: 'grok',
    baseMemoryPath: options.baseMemoryPath,
    findFile: (name) => media.get(name),
  });
  const memories = await openImportedMemories('grok', options, { bringPicture });
  const { detectedFormat, total, read } = await findConversations(files);
  const leftOut = createLeftOut();
  const errors: string[] = [];
  let conversations = 0;
  let index = 0;
  let isCancelled = false;

  for await (const entry of read()) {
    // Asked before the conversation is read, so index is the number already handled. Leaving the
    // loop still flushes and sums up what came before.
    isCancelled = options.shouldCancel?.() ?? false;
    if (isCancelled) {
      options.onProgress?.(index, total, `Cancelled at ${index}/${total}`);
      break;
    }
    const { title, messages, left } = readConversation(entry, index, { pictures, leftOut });
    const importedBefore = memories.counts.imported;
    try {
      if (!messages) throw new Error('no messages found');
      await memories.addConversation(messages, () => left);
    } catch (error) {
      errors.push(`Conversation ${index} (${title}): ${errorMessage(error)}`);
    }
    // Counts a conversation only if it raised the number of imported memories, which one that
    // failed halfway may have done too.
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
    ...leftOut.summarize(),
    ...(isCancelled && { cancelled: true }),
  };
}

/** By the ids that messages know them by. */
function findPictures({ files }: FileSource): Pictures {
  return new Map(
    files.flatMap((file) => {
      // "grok_chat_media/12-345.jpg" gives "345". Other files give no id and drop out; of two
      // files with the same id, the later one stays in the map.
      const [, mediaId] = MEDIA_FILE.exec(file.path) ?? [];
      return mediaId ? [[mediaId, { name: posix.basename(file.path), file }]] : [];
    }),
  );
}

function readConversation(
  entry: unknown,
  index: number,
  { pictures, leftOut }: { pictures: Pictures; leftOut: LeftOutNotes },
) {
  const conversation = recordOf(entry);
  const about = isRecord(conversation.conversation) ? conversation.conversation : conversation;
  // An empty id falls through to the next name. The last resort depends on the place in the
  // export, so conversations that fail must still raise the index.
  const id = String(about.id || about.conversation_id || about.uuid || numberChat('grok', index));
  const { said, left } = readMessages(conversation);
  const givenTitle = (textOf(about.title) || textOf(about.name) || textOf(about.subject)).trim();
  const title = givenTitle || deriveTitle(said) || `Grok Conversation ${index + 1}`;
  const messages = said
    .filter(({ text }) => text.trim())
    .map(({ role, text, timestamp, mediaIds, attachedFiles, drawnPictures }): ImportedMessageMemory => {
      const imageRefs = mediaIds.flatMap((mediaId) => {
        const picture = pictures.get(mediaId);
        return picture ? { filename: picture.name } : [];
      });
      // Ids without a picture count as left out: 3 ids with 2 pictures found note 1.
      leftOut.note('files', { count: mediaIds.length - imageRefs.length });
      leftOut.note('pictures', { count: drawnPictures });
      for (const name of attachedFiles) leftOut.noteFile(name);
      return {
        timestamp,
        type: 'grok_conversation',
        content: text,
        tags: [`speaker:${role}`, 'source:grok', 'model:grok', `conversation:${id}`, `title:${title}`],
        conversationId: id,
        conversationTitle: title,
        isTitleGiven: givenTitle !== '',
        ...(imageRefs.length > 0 && { data: { imageRefs } }),
      };
    });
  // Where nothing was said, messages is undefined and the caller records an error. Where all texts
  // are blank it is an empty list, which is no error here.
  return {
    title,
    messages: said.length > 0 ? messages : undefined,
    left: left.map(({ text, timestamp }) => ({ timestamp, content: text, tags: [`conversation:${id}`] })),
  };
}

function deriveTitle(messages: readonly GrokMessage[]): string {
  const question = messages.find(({ role }) => role === 'user')?.text ?? '';
  // The length of the uncut question decides: 60 characters get no ellipsis, 61 do. Without a
  // prompt the title is empty, and the caller falls back to a numbered one.
  const title = cutText(question, MAX_TITLE).trim();
  return question.length > MAX_TITLE ? `${title}…` : title;
}
