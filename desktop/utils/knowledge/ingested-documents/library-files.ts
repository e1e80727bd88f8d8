import { join, resolve } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { resolveWithinRoot } from '../../../../src/backend/base/paths/path-policy.js';
import type {
  IngestedDocumentEntry,
  IngestedDocumentsIndex,
} from '../../../../src/shared/ingested-documents.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';

const INDEX_VERSION = '1.0.0';

export function createEmptyIndex(now = new Date().toISOString()): IngestedDocumentsIndex {
  return { version: INDEX_VERSION, createdAt: now, lastUpdated: now, documents: [] };
}

function libraryFolder(memoryPath: string): string {
  return join(memoryPath, 'ingested-documents');
}

export function indexPath(memoryPath: string): string {
  return join(libraryFolder(memoryPath), 'documents_index.json');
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
  const path = indexPath(memoryPath);
  return fileQueue.run(resolve(path), async () => {
    const index = await readIndexToChange(path);
    // Before the index, which would otherwise list a document without its text after a failure.
    await writeJson(join(libraryFolder(memoryPath), `${entry.safeFilename}.json`), file);
    const isEarlier = ({ sourceName, wordCount }: IngestedDocumentEntry) =>
      sourceName === entry.sourceName && wordCount === entry.wordCount;
    const place = index.documents.findIndex(isEarlier);
    if (place < 0) index.documents.push(entry);
    else index.documents[place] = entry;
    index.lastUpdated = new Date().toISOString();
    await writeJson(path, index);
  });
}

/** Fails for a damaged index: a new one in its place would take every earlier document out of the library. */
async function readIndexToChange(path: string): Promise<IngestedDocumentsIndex> {
  const text = await readIfPresent(path);
  if (text === null) return createEmptyIndex();
  const index = parseIndex(text);
  if (!isRecord(index) || !Array.isArray(index.documents)) {
    throw new Error('the list of documents is damaged and was left as it is (documents_index.json)');
  }
  return index as IngestedDocumentsIndex;
}

function parseIndex(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

async function writeJson(path: string, value: object): Promise<void> {
  await writeFileAtomic(path, JSON.stringify(value, null, 2));
}
