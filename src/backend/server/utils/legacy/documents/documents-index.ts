import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { IngestedDocumentEntry, IngestedDocumentsIndex } from '#shared/imports/ingested-documents.js';
import { isRecord } from '#shared/values/unknown-values.js';

/** Of a list that cannot be read, every change fails: no earlier document may drop out of it. */
export function openDocumentsIndex(memoryPath: string) {
  const path = join(documentsFolder(memoryPath), 'documents_index.json');
  const file = createJsonFile<IngestedDocumentsIndex>({
    path,
    parse(value) {
      if (!isRecord(value) || !Array.isArray(value.documents)) throw new Error('Not a list of documents');
      // Written by this library and by the server, with all its fields.
      return value as IngestedDocumentsIndex;
    },
    empty: createEmptyIndex,
    staysWhenLost: true,
  });

  /** Creates the list when there is none yet. */
  async function load(): Promise<IngestedDocumentsIndex> {
    if (!existsSync(path)) return file.update((index) => index);
    return file.read().catch(createEmptyIndex);
  }

  /** Takes the place of an earlier one with the same name and length. `storeContent` comes first, and may fail it all. */
  async function addDocument(entry: IngestedDocumentEntry, storeContent: () => Promise<void>): Promise<void> {
    await file.update(async (index) => {
      await storeContent();
      const isEarlier = ({ sourceName, wordCount }: IngestedDocumentEntry) =>
        sourceName === entry.sourceName && wordCount === entry.wordCount;
      const place = index.documents.findIndex(isEarlier);
      const documents = place < 0 ? [...index.documents, entry] : index.documents.with(place, entry);
      return { ...index, documents, lastUpdated: new Date().toISOString() };
    });
  }

  return { load, addDocument };
}

function createEmptyIndex(): IngestedDocumentsIndex {
  const now = new Date().toISOString();
  return { version: '1.0.0', createdAt: now, lastUpdated: now, documents: [] };
}

/** The file with a document's whole text. The list may come from an imported backup, so its names prove nothing. */
export function locateDocument(memoryPath: string, safeFilename: string): string {
  const file = resolveWithinRoot(documentsFolder(memoryPath), `${safeFilename}.json`);
  if (!file.ok) throw new Error(`Invalid document file: ${file.error.message}`);
  return file.path;
}

function documentsFolder(memoryPath: string): string {
  return join(memoryPath, 'ingested-documents');
}
