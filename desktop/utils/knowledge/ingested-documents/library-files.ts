import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { IngestedDocumentEntry, IngestedDocumentsIndex } from '#shared/imports/ingested-documents.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';

const INDEX_VERSION = '1.0.0';
const INDEX_FILE = 'documents_index.json';

function libraryFolder(memoryPath: string): string {
  return join(memoryPath, 'ingested-documents');
}

/** The list of the documents. One that cannot be read stays: a new one would take every earlier document out of the library. */
export function openDocumentsIndex(memoryPath: string) {
  return createJsonFile<IngestedDocumentsIndex>({
    path: join(libraryFolder(memoryPath), INDEX_FILE),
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

/** Adds a document, in the place of an earlier one with the same name and text in the same project; tells whether there was one. */
export function storeDocument(
  memoryPath: string,
  entry: IngestedDocumentEntry,
  file: object,
): Promise<boolean> {
  return openDocumentsIndex(memoryPath).edit(async (index) => {
    if (!isIndex(index)) throw new Error('documents_index.json lists no documents and was left as it is');
    const place = await findSame(memoryPath, index.documents, entry, readText(file));
    // Before the index, which would otherwise list a document without its text after a failure.
    await writeDocumentFile(memoryPath, entry, file);
    if (place < 0) index.documents.push(entry);
    else index.documents[place] = entry;
    index.lastUpdated = new Date().toISOString();
    return place >= 0;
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
    // The user may have given it another name meanwhile.
    documents[place] = { ...entry, title: documents[place]!.title };
  });
}

/** What the user calls it. Tools and links know a document by the name of its source, which stays. */
export function renameDocument(memoryPath: string, id: string, title: string): Promise<boolean> {
  return openDocumentsIndex(memoryPath).edit(({ documents }) => {
    const entry = documents.find((document) => document.id === id);
    if (entry) entry.title = title;
    return entry !== undefined;
  });
}

export type RemovedDocument = { entry: IngestedDocumentEntry; file: unknown; place: number };

/** Gives all that was known of it, so that it can be put back; null where it is gone already. */
export async function removeDocument(memoryPath: string, id: string): Promise<RemovedDocument | null> {
  const removed = await openDocumentsIndex(memoryPath).edit(async ({ documents }) => {
    const place = documents.findIndex((document) => document.id === id);
    if (place < 0) return null;
    const file = await readDocumentFile(memoryPath, documents[place]!.safeFilename);
    const [entry] = documents.splice(place, 1);
    const copies = await listLostCopies(memoryPath, documents, readText(file));
    return { entry: entry!, file, place, copies };
  });
  if (!removed) return null;
  const { copies, ...document } = removed;
  // A damaged file could not be put back, so it stays.
  if (document.file !== undefined) copies.push(document.entry.safeFilename);
  for (const name of copies) await removeDocumentFile(memoryPath, name);
  return document;
}

/** The files with this text that no entry names, such as those of a document that was added several times. */
async function listLostCopies(
  memoryPath: string,
  documents: readonly IngestedDocumentEntry[],
  text: unknown,
): Promise<string[]> {
  if (typeof text !== 'string') return [];
  // One that came with a backup lies under the name that every system allows.
  const listed = new Set(documents.map(({ safeFilename }) => toPortableFileName(`${safeFilename}.json`)));
  const copies: string[] = [];
  for (const name of await readdir(libraryFolder(memoryPath))) {
    if (!name.endsWith('.json') || name === INDEX_FILE || listed.has(toPortableFileName(name))) continue;
    const safeFilename = name.slice(0, -'.json'.length);
    if (readText(await readDocumentFile(memoryPath, safeFilename)) === text) copies.push(safeFilename);
  }
  return copies;
}

async function removeDocumentFile(memoryPath: string, safeFilename: string): Promise<void> {
  const path = findDocumentPath(memoryPath, safeFilename);
  if (path) await rm(path, { force: true });
}

export async function putDocumentBack(
  memoryPath: string,
  { entry, file, place }: RemovedDocument,
): Promise<void> {
  await openDocumentsIndex(memoryPath).edit(async ({ documents }) => {
    if (file !== undefined) await writeDocumentFile(memoryPath, entry, file as object);
    documents.splice(place, 0, entry);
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
    return path ? parseJson(await readFile(path, 'utf8')) : undefined;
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
