/*
 * Lists, renames, deletes, restores and reads the documents of the library over HTTP. Each route
 * takes the memory path from the shared paths at the time of the request and leaves the work on
 * files to the library's helpers. Deleted documents are kept in a map in memory, which links the
 * delete route to the restore route. Listing with a query and reading chunks both narrow the
 * result by words, but they differ when nothing fits: the list is then empty, while the chunks
 * fall back to all layers.
 */
import { Router } from 'express';
import type {
  DocumentChunks,
  FoundDocument,
  IngestedDocumentEntry,
  IngestedDocumentsList,
} from '#shared/imports/ingested-documents.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { listLayers } from '../../utils/knowledge/ingested-documents/document-layers.js';
import { findPassages } from '../../utils/knowledge/ingested-documents/find-passages.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../../utils/knowledge/ingested-documents/ingested-documents.js';
import {
  putDocumentBack,
  type RemovedDocument,
  removeDocument,
  renameDocument,
} from '../../utils/knowledge/ingested-documents/library-files.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { findDocuments } from '../memory/search/document-results.js';

/**
 * Used when a request names no usable limit.
 */
const DEFAULT_CHUNK_COUNT = 20;
const MAX_CHUNK_COUNT = 100;
/** Whole texts are kept for these. */
const MAX_REMOVED = 20;

/** Shows what the library of documents holds. */
export function createDocumentLibraryRoutes({
  debugLog,
  resolvedPaths,
}: Pick<RouteContext, 'debugLog' | 'resolvedPaths'>) {
  const router = Router();

  router.get(
    '/list-ingested-documents',
    onFailure({ error: 'Failed to list ingested documents' }),
    async ({ query }, res) => {
      const memoryPath = requireMemoryPath();
      const index = await embeddedGetDocumentsIndexForAPI(memoryPath);
      const { version, lastUpdated } = index;
      const wanted = textOf(query.q).trim();
      // Without words the whole index is listed; a query of mere spaces counts as none.
      const documents = wanted ? await pickFound(index.documents, wanted) : index.documents;
      const totalDocuments = documents.length;
      res.json({
        success: true,
        documents,
        totalDocuments,
        indexVersion: version,
        lastUpdated,
      } satisfies IngestedDocumentsList);
    },
  );

  /** Those that are known by the words or hold them, each with the passage where they stand. */
  async function pickFound(
    documents: readonly IngestedDocumentEntry[],
    wanted: string,
  ): Promise<FoundDocument[]> {
    // Both searches may return as many hits as there are documents, so their limit cuts none of
    // the documents off.
    const found = await findDocuments(requireMemoryPath(), wanted, documents.length);
    const passages = await findPassages(requireMemoryPath(), wanted, documents.length);
    // Keeps the order of the search. A hit whose document is not in the given list is dropped, and
    // one without a passage is still listed, without that field.
    return found.flatMap(({ data }) => {
      const document = documents.find(({ id }) => id === data.documentId);
      const passage = passages.find((each) => each.document.id === data.documentId)?.passage;
      return document ? [{ ...document, ...(passage && { passage }) }] : [];
    });
  }

  /** Deleted by mistake, a document can come back for as long as the application runs. */
  const removed = new Map<string, RemovedDocument & { memoryPath: string }>();

  router.patch(
    '/ingested-documents/:id',
    onFailure({ error: 'The document could not be renamed' }),
    async (req, res) => {
      const title = textOf(recordOf(req.body).title).trim();
      // Checked after trimming, so a title of spaces is refused as well.
      if (!title) throw new Refusal(400, 'A document needs a name');
      const isThere = await renameDocument(requireMemoryPath(), textOf(req.params.id), title);
      if (!isThere) throw new Refusal(404, 'This document is gone');
      res.json({ title });
    },
  );

  router.delete(
    '/ingested-documents/:id',
    onFailure({ error: 'The document could not be deleted' }),
    async (req, res) => {
      const memoryPath = requireMemoryPath();
      const id = textOf(req.params.id);
      const document = await removeDocument(memoryPath, id);
      if (!document) throw new Refusal(404, 'This document is gone already');
      // The path is kept with the document, so a restore goes to the library it was taken from.
      removed.set(id, { ...document, memoryPath });
      // A Map gives its keys in the order they were added, so the first is the oldest. With the
      // 21st document, the one deleted first can no longer come back.
      const [oldest] = removed.keys();
      if (removed.size > MAX_REMOVED) removed.delete(oldest!);
      res.json({ success: true });
    },
  );

  router.post(
    '/ingested-documents/:id/restore',
    onFailure({ error: 'The document could not be brought back' }),
    async (req, res) => {
      const id = textOf(req.params.id);
      const document = removed.get(id);
      if (!document) throw new Refusal(404, 'This document cannot be brought back any more');
      // Taken out before the first await, so a second restore that arrives meanwhile gets the 404
      // instead of putting the document back twice.
      removed.delete(id);
      try {
        // Another profile may be open by now.
        await putDocumentBack(document.memoryPath, document);
      } catch (error) {
        // Putting it back failed, so the document has to stay available for another try. It now
        // counts as the newest.
        removed.set(id, document);
        throw error;
      }
      res.json({ success: true });
    },
  );

  router.post(
    '/get-document-chunks',
    onFailure({ error: 'Failed to get document content' }),
    async (req, res) => {
      const memoryPath = requireMemoryPath();
      const { chunkQuery, maxChunks, ...request } = recordOf(req.body);
      const sourceName = textOf(request.sourceName);
      if (!sourceName) throw new Refusal(400, 'sourceName is required');
      const options = { includeContent: true };
      // The search goes by the name of the source; chunkQuery is applied afterwards, to the layers
      // of what was found.
      const found = await embeddedSearchDocuments(memoryPath, sourceName, options, debugLog);
      const layers = found.flatMap(listLayers);
      const isIn = createPhraseFilter(textOf(chunkQuery).trim());
      const matching = layers.filter(({ fullContent }) => isIn(fullContent));
      // If no layer holds the phrase, all layers are offered rather than nothing. The limit is
      // applied last, so it counts matching layers.
      const chunks = (matching.length > 0 ? matching : layers).slice(0, readLimit(maxChunks));
      res.json({ success: true, chunks } satisfies DocumentChunks);
    },
  );

  // Asked anew in each request, as the path can change while the router lives.
  function requireMemoryPath(): string {
    if (!resolvedPaths.memoryPath) throw new Refusal(500, 'Memory path not configured');
    return resolvedPaths.memoryPath;
  }

  return router;
}

/**
 * Turns the wish of the request into a count from 0 to 100: 250 becomes 100, 7.9 becomes 7 and 0.5
 * becomes 0. Zero, negative numbers, NaN and texts such as '1' give the default of 20.
 */
function readLimit(maxChunks: unknown): number {
  const isGiven = typeof maxChunks === 'number' && maxChunks > 0;
  return isGiven ? Math.min(MAX_CHUNK_COUNT, Math.floor(maxChunks)) : DEFAULT_CHUNK_COUNT;
}
