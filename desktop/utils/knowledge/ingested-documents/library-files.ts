import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createJsonFile } from '../../../../src/backend/base/files/json-file.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { resolveWithinRoot } from '../../../../src/backend/base/paths/path-policy.js';
import type {
  IngestedDocumentEntry,
  IngestedDocumentsIndex,
} from '../../../../src/shared/ingested-documents.js';
import { isRecord, recordOf } from '../../../../src/shared/unknown-values.js';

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

/** Adds a document, in the place of an earlier one with the same name and text in the same project. */
export function storeDocument(memoryPath: string, entry: IngestedDocumentEntry, file: object): Promise<void> {
  return openDocumentsIndex(memoryPath).edit(async (index) => {
    if (!isIndex(index)) throw new Error('documents_index.json lists no documents and was left as it is');
    const place = await findSame(memoryPath, index.documents, entry, readText(file));
    // Before the index, which would otherwise list a document without its text after a failure.
    await writeDocumentFile(memoryPath, entry, file);
    if (place < 0) index.documents.push(entry);
    else index.documents[place] = entry;
    index.lastUpdated = new Date().toISOString();
  });
}

/** Adds what a model has found out about a document, unless that was replaced meanwhile. */
export async function describeStoredDocument(
  memoryPath: string,
  entry: IngestedDocumentEntry,
  file: object,
): Promise<void> {
  await openDocumentsIndex(memoryPath).edit(async ({ documents }) => {
    const place = documents.findIndex(({ id }) => id === entry.id);
    if (place < 0) return;
    await writeDocumentFile(memoryPath, entry, file);
    documents[place] = entry;
  });
}

function writeDocumentFile(memoryPath: string, { safeFilename }: IngestedDocumentEntry, file: object) {
  const path = join(libraryFolder(memoryPath), `${safeFilename}.json`);
  return writeFileAtomic(path, JSON.stringify(file, null, 2));
}

/** The place of the same document among these, or -1. Equal counts say little: a Japanese page is often a single word. */
async function findSame(
  memoryPath: string,
  documents: readonly IngestedDocumentEntry[],
  { sourceName, characterCount, projectId }: IngestedDocumentEntry,
  text: unknown,
): Promise<number> {
  for (const [place, earlier] of documents.entries()) {
    if (earlier.sourceName !== sourceName || earlier.characterCount !== characterCount) continue;
    if ((earlier.projectId ?? null) !== projectId) continue;
    const file = await readDocumentFile(memoryPath, earlier.safeFilename);
    if (file !== undefined && readText(file) === text) return place;
  }
  return -1;
}

/** The file with a document's text; undefined when it is missing or damaged, which costs the rest of the library nothing. */
export async function readDocumentFile(memoryPath: string, safeFilename: unknown): Promise<unknown> {
  const path = findDocumentPath(memoryPath, safeFilename);
  try {
    return path ? JSON.parse(await readFile(path, 'utf8')) : undefined;
  } catch {
    return undefined;
  }
}

function readText(file: unknown): unknown {
  return recordOf(recordOf(file).content).fullText;
}

export function createEmptyIndex(): IngestedDocumentsIndex {
  const now = new Date().toISOString();
  return { version: INDEX_VERSION, createdAt: now, lastUpdated: now, documents: [] };
}

function isIndex(value: unknown): value is IngestedDocumentsIndex {
  return isRecord(value) && Array.isArray(value.documents);
}
