import { join } from 'node:path';
import { createJsonFile } from '../../../../src/backend/base/files/json-file.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { resolveWithinRoot } from '../../../../src/backend/base/paths/path-policy.js';
import type {
  IngestedDocumentEntry,
  IngestedDocumentsIndex,
} from '../../../../src/shared/ingested-documents.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';

const INDEX_VERSION = '1.0.0';

function libraryFolder(memoryPath: string): string {
  return join(memoryPath, 'ingested-documents');
}

/** The list of the documents. One that cannot be read stays: a new one would take every earlier document out of the library. */
export function openDocumentsIndex(memoryPath: string) {
  return createJsonFile<IngestedDocumentsIndex>({
    path: join(libraryFolder(memoryPath), 'documents_index.json'),
    parse(value, isRescued) {
      if (!(isRescued ? isIndex(value) : isRecord(value))) throw new Error('Not a list of documents');
      // Written by the ingestion; who reads it bears what older versions have written.
      return value as IngestedDocumentsIndex;
    },
    empty: createEmptyIndex,
    staysWhenLost: true,
  });
}

/**
 * Where the text of a document lies, or null. The index may come from an imported backup, so its names are proven before
 * anything is read.
 */
export function findDocumentPath(memoryPath: string, safeFilename: unknown): string | null {
  if (/[/\\]/.test(String(safeFilename))) return null;
  const file = resolveWithinRoot(libraryFolder(memoryPath), `${safeFilename}.json`);
  return file.ok ? file.path : null;
}

/** Adds a document, in the place of an earlier one with the same name and length. */
export function storeDocument(memoryPath: string, entry: IngestedDocumentEntry, file: object): Promise<void> {
  return openDocumentsIndex(memoryPath).edit(async (index) => {
    if (!isIndex(index)) throw new Error('documents_index.json lists no documents and was left as it is');
    // Before the index, which would otherwise list a document without its text after a failure.
    const path = join(libraryFolder(memoryPath), `${entry.safeFilename}.json`);
    await writeFileAtomic(path, JSON.stringify(file, null, 2));
    const isEarlier = ({ sourceName, wordCount }: IngestedDocumentEntry) =>
      sourceName === entry.sourceName && wordCount === entry.wordCount;
    const place = index.documents.findIndex(isEarlier);
    if (place < 0) index.documents.push(entry);
    else index.documents[place] = entry;
    index.lastUpdated = new Date().toISOString();
  });
}

export function createEmptyIndex(): IngestedDocumentsIndex {
  const now = new Date().toISOString();
  return { version: INDEX_VERSION, createdAt: now, lastUpdated: now, documents: [] };
}

function isIndex(value: unknown): value is IngestedDocumentsIndex {
  return isRecord(value) && Array.isArray(value.documents);
}
