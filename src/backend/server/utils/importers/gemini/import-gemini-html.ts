/*
 * Brings an activity page of Gemini into the memories as conversations. The page is found and read
 * card by card into entries, the entries are grouped into chats, and a chat gets its title and id
 * before its prompts and answers are stored. A card or chat that fails adds a line to the errors
 * and the rest goes on, while a source that cannot be opened or holds no page ends the import.
 */
import { posix } from 'node:path';
import { type FileSource, openFileSource, type SourceFile } from '#base/archives/file-source.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createPictureCopier } from '../copy-pictures.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImportedMessageMemory, ImporterOptions, ImportSummary } from '../importer-contract.js';
import { createProgressReport } from '../progress-report.js';
import type { GeminiActivityEntry } from './activity-entry.js';
import { createChatNumbers } from './chat-numbers.js';
import { deriveConversationTitle, groupEntries } from './chats.js';
import { findActivityPage } from './find-activity-page.js';
import { findPictures } from './pictures.js';
import { parseCard, readCards } from './read-cards.js';

type GeminiExport = {
  /** The activity page, a folder that holds it, or the ZIP that it came in. */
  path: string;
  /** Where the pictures of a single page lie. */
  sourceDirectory?: string;
};

export type GeminiImportSummary = ImportSummary & {
  /** Cards that held a prompt or an answer. */
  activities: number;
  /** Pictures of these that are in the profile now. */
  imagesCopied: number;
};

export async function importGeminiHtml(
  { path, sourceDirectory }: GeminiExport,
  options: ImporterOptions,
): Promise<GeminiImportSummary> {
  try {
    const source = await openFileSource(path);
    // Without the await, a rejection would pass by the catch and lose its prefix. The source is
    // closed only once the import has settled, as the page is read from it.
    return await importSource(source, sourceDirectory, options).finally(source.close);
  } catch (error) {
    throw new Error(`Failed to import Gemini HTML: ${errorMessage(error)}`, { cause: error });
  }
}

async function importSource(
  source: FileSource,
  sourceDirectory: string | undefined,
  options: ImporterOptions,
): Promise<GeminiImportSummary> {
  const page = await findActivityPage(source);
  if (!page) throw new Error('The ZIP holds no activity in Gemini');
  const numbers = createChatNumbers();
  // Names of pictures are relative to the page: for "Gemini/page.html" the name "chart.png" is
  // looked up as "Gemini/chart.png". In a separate folder they are looked up from its own top,
  // hence the dot.
  const pictureFolder = sourceDirectory ? '.' : posix.dirname(page.path);
  const files = sourceDirectory ? await listFiles(sourceDirectory) : source.files;
  const filesByPath = new Map(files.map((file) => [file.path, file]));
  const bringPicture = createPictureCopier({
    source: 'gemini',
    baseMemoryPath: options.baseMemoryPath,
    findFile: (name) => filesByPath.get(posix.join(pictureFolder, name)),
  });
  // The numbering must hear of stored entries before the first findId: until then it knows no
  // earlier chat and counts from 0.
  const memories = await openImportedMemories('gemini', options, {
    noteStored: numbers.noteStored,
    bringPicture,
  });
  const { entries, errors } = await readActivities(page);
  const chats = groupEntries(entries);
  const beginConversation = createProgressReport(options, chats.length);
  const leftOut = createLeftOut();
  let isCancelled = false;

  for (const [place, chat] of chats.entries()) {
    const title = deriveConversationTitle(chat);
    // Asked before findId, so that a cancelled chat takes no number. The break still leads to the
    // flush and the summary below.
    isCancelled = !beginConversation(title);
    if (isCancelled) break;
    const id = numbers.findId(chat);
    try {
      await memories.addConversation(chat.flatMap((entry) => toMemories(entry, { id, title })));
    } catch (error) {
      errors.push(`Conversation ${place}: ${errorMessage(error)}`);
    }
    for (const name of chat.flatMap(({ attachedFiles }) => attachedFiles)) leftOut.noteFile(name);
  }
  await memories.flush();
  const { copied: imagesCopied, missing } = memories.countPictures();
  leftOut.note('pictures', { count: missing });
  return {
    ...memories.counts,
    activities: entries.length,
    conversations: chats.length,
    errors,
    imagesCopied,
    ...leftOut.summarize(),
    ...(isCancelled && { cancelled: true }),
  };
}

/** A folder that cannot be read only costs its pictures. */
async function listFiles(folder: string): Promise<readonly SourceFile[]> {
  try {
    const { files, close } = await openFileSource(folder);
    close();
    return files;
  } catch {
    return [];
  }
}

async function readActivities(page: SourceFile) {
  const entries: GeminiActivityEntry[] = [];
  const errors: string[] = [];
  // Counts cards that fail or hold nothing as well, so the number in an error is the card's place
  // in the page, from 0: "Entry 2" is the third card.
  let cards = 0;
  for await (const card of readCards(page)) {
    try {
      const entry = parseCard(card);
      if (entry) entries.push(entry);
    } catch (error) {
      errors.push(`Entry ${cards}: ${errorMessage(error)}`);
    }
    cards += 1;
  }
  if (cards === 0) errors.push('No Gemini entries found in HTML');
  return { entries, errors };
}

function toMemories(
  entry: GeminiActivityEntry,
  { id, title }: { id: string; title: string },
): ImportedMessageMemory[] {
  const pictures = findPictures(entry);
  // Both sides share the time of the entry, and the prompt comes first. A side with empty text
  // makes no memory, so an entry gives two, one or none.
  return [
    createMemory('user', entry.userMessage, pictures.prompt),
    createMemory('assistant', entry.aiResponse, pictures.answer),
  ].filter(({ content }) => content);

  function createMemory(speaker: string, content: string, names: string[]): ImportedMessageMemory {
    return {
      timestamp: entry.timestamp,
      type: 'gemini_conversation',
      content,
      tags: [`speaker:${speaker}`, 'source:gemini', 'model:gemini', `conversation:${id}`, `title:${title}`],
      conversationId: id,
      conversationTitle: title,
      ...(names.length > 0 && { data: { imageRefs: names.map((filename) => ({ filename })) } }),
    };
  }
}
