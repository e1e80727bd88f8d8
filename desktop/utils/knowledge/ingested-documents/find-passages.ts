import { createSharedRun } from '#base/processes/shared-run.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import { pickTold } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { listHolding } from '#store/words/list-holding.js';
import { readQueryWords } from '#store/words/query-words.js';
import { createTextIndex } from '#store/words/text-index.js';
import { searchWords } from '#store/words/word-search.js';
import { readFullText } from './document-layers.js';
import { openDocumentsIndex, readDocumentFile } from './library-files.js';

export type FoundPassage = { document: IngestedDocumentEntry; passage: string };

const PASSAGE_LENGTH = 1200;
const PASSAGE = /^[\s\S]{600,}[\s。！？]/;
/** How much of a question a passage must hold. */
const MIN_SHARE = 0.4;
/** A book may have the best ones all to itself. */
const PASSAGES_PER_DOCUMENT = 10;

/** By the folder of the memories: the texts of a library are read once. */
const libraries = new Map<string, ReturnType<typeof openLibrary>>();

/** Finds the documents that speak of something, with the passage that fits best. */
export async function findPassages(
  memoryPath: string,
  question: string,
  maxCount: number,
): Promise<FoundPassage[]> {
  // Nothing in "µg/L" is a word.
  if (readQueryWords(question).length === 0)
    return (await listPassagesWith(memoryPath, question)).slice(0, maxCount);
  const { told, parts } = await readTold(memoryPath);
  const passages = await searchWords(parts, question, {
    max: maxCount * PASSAGES_PER_DOCUMENT,
    isTold: ({ id }) => told.has(id!),
  });
  const found = new Map<string, FoundPassage>();
  for (const { id, content, __score } of passages) {
    // The score is the root of the share.
    if (__score ** 2 >= MIN_SHARE && !found.has(id)) {
      found.set(id, { document: told.get(id)!, passage: content });
    }
  }
  return [...found.values()].slice(0, maxCount);
}

/** All documents with a passage that holds all words of a text, each with its first one. */
export async function listPassagesWith(memoryPath: string, text: string): Promise<FoundPassage[]> {
  const { told, parts } = await readTold(memoryPath);
  const found = new Map<string, FoundPassage>();
  for (const { id, content } of await listHolding(parts, text, ({ id }) => told.has(id))) {
    if (!found.has(id)) found.set(id, { document: told.get(id)!, passage: content });
  }
  return [...found.values()];
}

/** The passages of all documents, and by their ids those that may be told. */
async function readTold(memoryPath: string) {
  const library = libraries.get(memoryPath) ?? openLibrary(memoryPath);
  libraries.set(memoryPath, library);
  const documents = await library.read();
  const told = new Map((await pickTold(memoryPath, documents)).map((document) => [document.id, document]));
  return { told, parts: await library.readParts() };
}

function openLibrary(memoryPath: string) {
  const texts = createTextIndex();
  const passages = new Map<string, StoredEntry[]>();

  /** The documents as they are now. A text never changes: one that is added again is another document. */
  const read = createSharedRun(async () => {
    const index = await openDocumentsIndex(memoryPath).read();
    // Some versions have left other things in it.
    const documents = listOf(index.documents).filter(isRecord) as IngestedDocumentEntry[];
    const ids = new Set(documents.map(({ id }) => id));
    for (const [id, entries] of passages) {
      if (ids.has(id)) continue;
      texts.remove(new Set(entries));
      passages.delete(id);
    }
    for (const { id, safeFilename } of documents) {
      if (passages.has(id)) continue;
      const fullContent = await readDocumentFile(memoryPath, safeFilename);
      // It may be there the next time.
      if (fullContent === undefined) continue;
      const entries = await splitText(id, readFullText({ fullContent }));
      passages.set(id, entries);
      texts.add(entries);
    }
    return documents;
  });

  return { read, readParts: texts.readParts };
}

/** Into passages that end with a word or a sentence. */
async function splitText(id: string, text: string): Promise<StoredEntry[]> {
  const entries: StoredEntry[] = [];
  const slices = createWorkSlices();
  for (let start = 0; start < text.length; start += entries.at(-1)!.content.length) {
    if (slices.isOver()) await slices.next();
    const rest = text.slice(start, start + PASSAGE_LENGTH + 1);
    const [content] = (rest.length > PASSAGE_LENGTH && PASSAGE.exec(rest)) || [rest];
    entries.push({ id, type: 'document_passage', content });
  }
  return entries;
}
