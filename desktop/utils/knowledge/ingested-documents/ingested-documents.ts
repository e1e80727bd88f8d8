import type { DebugLog } from '#base/debug-log.js';
import type { IngestedDocumentEntry, IngestedDocumentsIndex } from '#shared/imports/ingested-documents.js';
import { readAudienceFilter } from '#store/privacy/audience.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { openDocumentsIndex, readDocumentFile } from './library-files.js';

/** A document that was found, without what only the library needs. */
export type DocumentSearchResult = Omit<
  IngestedDocumentEntry,
  'characterCount' | 'projectId' | 'documentPath'
> & {
  /** The file with its text, as it stands on the disk. */
  fullContent?: unknown;
};

const noLog: DebugLog = () => {};

/**
 * The index as the ingestion wrote it, with the documents that may be told. Rejects when it is there but cannot be read, which
 * must not pass for an empty library.
 */
export async function embeddedGetDocumentsIndexForAPI(memoryPath: string): Promise<IngestedDocumentsIndex> {
  const library = await openDocumentsIndex(memoryPath).read();
  const isTold = await readAudienceFilter(memoryPath);
  if (!isTold || !Array.isArray(library.documents)) return library;
  return { ...library, documents: library.documents.filter(isTold) };
}

/** The documents of exactly this name, with or without its ending. */
export async function embeddedSearchDocuments(
  memoryPath: string,
  name: string,
  { includeContent = false }: { includeContent?: boolean } = {},
  debugLog = noLog,
): Promise<DocumentSearchResult[]> {
  const { documents } = await embeddedGetDocumentsIndexForAPI(memoryPath);
  if (!Array.isArray(documents)) throw new Error('The index of ingested documents lists no documents');
  const matches = documents.filter(({ sourceName, title }) => sourceName === name || title === name);
  return Promise.all(
    matches.map(async (entry) => {
      const fullContent = includeContent ? await readDocumentFile(memoryPath, entry.safeFilename) : undefined;
      if (includeContent && fullContent === undefined) debugLog('[EmbeddedSearch] a text cannot be read');
      return keepMarks(
        { ...toSearchResult(entry), ...(fullContent !== undefined && { fullContent }) },
        entry,
      );
    }),
  );
}

function toSearchResult(entry: IngestedDocumentEntry): DocumentSearchResult {
  const { id, sourceName, title, documentType, contentNature, ingestedAt, originalTimestamp } = entry;
  const { userSummary, aiSummary, userTags = [], aiGeneratedTags = [], wordCount, safeFilename } = entry;
  return {
    id,
    sourceName,
    title,
    documentType,
    contentNature,
    ingestedAt,
    originalTimestamp,
    userSummary,
    aiSummary,
    userTags,
    aiGeneratedTags,
    wordCount,
    safeFilename,
  };
}
