/*
 * Stores a document as a JSON file of its own and adds an entry about it to a shared list, which
 * searches and lookups go through. Ingestion normalizes the text, has it analysed, builds one
 * entry and derives both the content file and the list's record from it. Reading goes the other
 * way: the entry is found in the list first, and its `safeFilename` then leads to the file.
 */
import { readFile } from 'node:fs/promises';
import { parseJson } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type {
  DocumentIngestion,
  IngestedDocumentEntry,
  IngestedDocumentsIndex,
} from '#shared/imports/ingested-documents.js';
import { countWords } from '#shared/texts/count-words.js';
import { cutText } from '#shared/texts/cut-text.js';
import { randomId } from '#shared/values/random-id.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ChatClient } from '../openai-chat.js';
import { analyzeDocument } from './analyze-document.js';
import { locateDocument, openDocumentsIndex } from './documents-index.js';

export type LayeredDocument = {
  content: string;
  sourceName: string;
  documentType?: string;
  tags?: string[];
  originalTimestamp?: string;
  projectId?: string;
  documentSummary?: string;
  contentNature?: string;
  memoryPath: string;
};

/**
 * `fullContent` is missing when the search did not ask for it, and also when the file could not be
 * read.
 */
export type FoundDocument = IngestedDocumentEntry & {
  /** The file with its text, as it stands on the disk. */
  fullContent?: unknown;
};

/** Keeps a document whole, and what can be told of it in a list beside it. */
export async function handleLayeredDocumentIngestion(
  client: ChatClient | null | undefined,
  document: LayeredDocument,
): Promise<DocumentIngestion> {
  const { memoryPath } = document;
  // Line ends are unified before counting, so `characterCount` fits the stored text:
  // "High\r\nwater" counts 10 characters, not 11.
  const text = document.content.replace(/\r\n?/g, '\n');
  // This runs before the list is touched and outside the `try`, so an error thrown here keeps its
  // own message.
  const { summary, tags } = await analyzeDocument(client, document, text);
  const entry = createEntry(document, text, { aiSummary: summary, aiGeneratedTags: tags });
  try {
    const index = openDocumentsIndex(memoryPath);
    // Makes sure that a list exists. A damaged one passes here as empty and stops the ingestion
    // only in `addDocument`.
    await index.load();
    const content = JSON.stringify(createContentFile(entry, text), null, 2);
    // The content is written within the change of the list. If that write fails, the list stays as
    // it was and names no file that was never stored.
    await index.addDocument(entry, () =>
      writeFileAtomic(locateDocument(memoryPath, entry.safeFilename), content),
    );
  } catch (error) {
    throw new Error(`Document ingestion failed: ${errorMessage(error)}`);
  }
  const { id: documentId, safeFilename, wordCount, documentPath } = entry;
  return {
    success: true,
    documentId,
    safeFilename,
    wordCount,
    aiTagsGenerated: tags.length,
    aiSummaryGenerated: summary !== '',
    documentPath,
  };
}

/**
 * Not a pure read: it creates the list when there is none. One that cannot be read is answered as
 * empty.
 */
export function getDocumentsIndexForAPI(memoryPath: string): Promise<IngestedDocumentsIndex> {
  return openDocumentsIndex(memoryPath).load();
}

/** The file with a document's text and all that is known of it. */
export async function getDocumentById(memoryPath: string, documentId: string): Promise<unknown> {
  const { documents } = await getDocumentsIndexForAPI(memoryPath);
  try {
    const entry = documents.find(({ id }) => id === documentId);
    if (!entry) throw new Error(`Document with ID ${documentId} not found in index`);
    // The `await` is needed here: without it a failed read would bypass the `catch` and not be
    // logged.
    return await readContentFile(memoryPath, entry);
  } catch (error) {
    console.error('[LayeredIngestion] A document could not be read:', errorMessage(error));
    throw error;
  }
}

/** Those whose title, summaries or tags hold the text. */
export async function searchDocuments(
  memoryPath: string,
  query: string,
  { includeContent = false, projectId }: { includeContent?: boolean; projectId?: string | null } = {},
): Promise<FoundDocument[]> {
  const { documents } = await getDocumentsIndexForAPI(memoryPath);
  const wanted = query.toLowerCase();
  const found = documents.filter((entry) => {
    // The defaults keep an entry without tag lists from breaking the spread below.
    const { title, userSummary, aiSummary, userTags = [], aiGeneratedTags = [] } = entry;
    // The fields are joined by spaces, so a query can match across two of them: title "Notes" and
    // summary "Tide tables" are found by "notes tide".
    const words = [title, userSummary, aiSummary, ...userTags, ...aiGeneratedTags].join(' ');
    // Without a project the entries of all projects are searched.
    return (!projectId || entry.projectId === projectId) && words.toLowerCase().includes(wanted);
  });
  if (!includeContent) return found;
  return Promise.all(
    found.map(async (entry) => {
      // A text that is gone does not hide what is known of it.
      const fullContent = await readContentFile(memoryPath, entry).catch(() => undefined);
      return fullContent === undefined ? entry : { ...entry, fullContent };
    }),
  );
}

async function readContentFile(
  memoryPath: string,
  { safeFilename }: IngestedDocumentEntry,
): Promise<unknown> {
  return parseJson(await readFile(locateDocument(memoryPath, safeFilename), 'utf8'));
}

function createEntry(
  document: LayeredDocument,
  text: string,
  analysis: Pick<IngestedDocumentEntry, 'aiSummary' | 'aiGeneratedTags'>,
): IngestedDocumentEntry {
  const { sourceName, documentType, contentNature, originalTimestamp, tags, documentSummary } = document;
  const id = randomId(8);
  // Only the last extension goes: "a.tar.gz" becomes "a.tar".
  const title = sourceName.replace(/\.[^.]+$/, '');
  // Characters that file names may not hold on some systems are removed, and so is white space.
  // The id keeps documents with the same title apart: "My Notes.txt" becomes "MyNotes-" and the
  // id.
  const safeFilename = `${cutText(title.replace(/[<>:"/\\|?*\s\0-\x1F]/g, ''), 50)}-${id}`;
  // `documentPath` is a fixed relative form that does not follow `memoryPath`; the file is located
  // by `safeFilename`.
  return {
    id,
    sourceName,
    title,
    documentType,
    contentNature: contentNature || 'unspecified',
    originalTimestamp: originalTimestamp || null,
    ingestedAt: new Date().toISOString(),
    userTags: Array.isArray(tags) ? tags : [],
    aiGeneratedTags: analysis.aiGeneratedTags,
    userSummary: documentSummary || '',
    aiSummary: analysis.aiSummary,
    wordCount: countWords(text),
    characterCount: text.length,
    projectId: document.projectId || null,
    documentPath: `memories/ingested-documents/${safeFilename}.json`,
    safeFilename,
  };
}

/**
 * Repeats the facts of the entry beside the text, so that the file can be understood without the
 * list.
 */
function createContentFile(entry: IngestedDocumentEntry, fullText: string): object {
  const { id, title, sourceName, ingestedAt, wordCount, characterCount } = entry;
  const { userSummary, aiSummary, userTags, aiGeneratedTags, contentNature, documentType } = entry;
  const { originalTimestamp, projectId } = entry;
  return {
    metadata: { id, title, sourceName, ingestedAt, version: '1.0.0' },
    content: { fullText, wordCount, characterCount, structure: 'single_piece' },
    analysis: { userSummary, aiSummary, userTags, aiGeneratedTags, contentNature, documentType },
    ingestion: {
      originalTimestamp,
      projectId,
      processingNotes: `Ingested via layered document processor on ${ingestedAt}`,
    },
  };
}
