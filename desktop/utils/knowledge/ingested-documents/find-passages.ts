import { createSharedRun } from '#base/processes/shared-run.js';
import type { IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import { pickTold } from '#store/privacy/audience.js';
import { createPassageIndex } from '#store/words/passage-index.js';
import { readFullText } from './document-layers.js';
import { openDocumentsIndex, readDocumentFile } from './library-files.js';

export type FoundPassage = { document: IngestedDocumentEntry; passage: string };

/** By the folder of the memories: the texts of a library are read once. */
const libraries = new Map<string, ReturnType<typeof openLibrary>>();

/** Finds the documents that speak of something, with the passage that fits best. */
export async function findPassages(
  memoryPath: string,
  question: string,
  maxCount: number,
): Promise<FoundPassage[]> {
  const { told, passages } = await readTold(memoryPath);
  return nameDocuments(await passages.find(question, maxCount, (id) => told.has(id)), told);
}

/** All documents with a passage that holds all words of a text, each with its first one. */
export async function listPassagesWith(memoryPath: string, text: string): Promise<FoundPassage[]> {
  const { told, passages } = await readTold(memoryPath);
  return nameDocuments(await passages.listWith(text, (id) => told.has(id)), told);
}

type Told = ReadonlyMap<string, IngestedDocumentEntry>;

const nameDocuments = (found: ReadonlyMap<string, string>, told: Told): FoundPassage[] =>
  Array.from(found, ([id, passage]) => ({ document: told.get(id)!, passage }));

/** The passages of all documents, and by their ids those that may be told. */
async function readTold(memoryPath: string) {
  const library = libraries.get(memoryPath) ?? openLibrary(memoryPath);
  libraries.set(memoryPath, library);
  const documents = await pickTold(memoryPath, await library.read());
  const told: Told = new Map(documents.map((document) => [document.id, document]));
  return { told, passages: library.passages };
}

function openLibrary(memoryPath: string) {
  const passages = createPassageIndex();

  /** The documents as they are now. A text never changes: one that is added again is another document. */
  const read = createSharedRun(async () => {
    const index = await openDocumentsIndex(memoryPath).read();
    // Some versions have left other things in it.
    const documents = listOf(index.documents).filter(isRecord) as IngestedDocumentEntry[];
    const ids = new Set(documents.map(({ id }) => id));
    for (const id of passages.keys()) if (!ids.has(id)) passages.remove(id);
    for (const { id, safeFilename } of documents) {
      if (passages.has(id)) continue;
      const fullContent = await readDocumentFile(memoryPath, safeFilename);
      // It may be there the next time.
      if (fullContent !== undefined) await passages.add(id, readFullText({ fullContent }));
    }
    return documents;
  });

  return { read, passages };
}
