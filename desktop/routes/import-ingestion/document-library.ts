import { Router } from 'express';
import type { DocumentChunks, IngestedDocumentsList } from '../../../src/shared/ingested-documents.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { listLayers } from '../../utils/knowledge/ingested-documents/document-layers.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../../utils/knowledge/ingested-documents/ingested-documents.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

const DEFAULT_CHUNK_COUNT = 20;
const MAX_CHUNK_COUNT = 100;

/** Shows what the library of documents holds. */
export function createDocumentLibraryRoutes({
  debugLog,
  resolvedPaths,
}: Pick<RouteContext, 'debugLog' | 'resolvedPaths'>) {
  const router = Router();

  router.get(
    '/list-ingested-documents',
    onFailure({ error: 'Failed to list ingested documents' }),
    async (_req, res) => {
      const memoryPath = requireMemoryPath();
      const index = await embeddedGetDocumentsIndexForAPI(memoryPath, debugLog);
      const { documents, version, lastUpdated } = index;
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

  router.post(
    '/get-document-chunks',
    onFailure({ error: 'Failed to get document content' }),
    async (req, res) => {
      const memoryPath = requireMemoryPath();
      const { chunkQuery, maxChunks, ...request } = recordOf(req.body);
      const sourceName = textOf(request.sourceName);
      if (!sourceName) throw new Refusal(400, 'sourceName is required');
      const options = { includeContent: true };
      const found = await embeddedSearchDocuments(memoryPath, sourceName, options, debugLog);
      const layers = found.flatMap(listLayers);
      const needle = textOf(chunkQuery).trim().toLowerCase();
      const matching = layers.filter(({ fullContent }) => fullContent.toLowerCase().includes(needle));
      const chunks = (matching.length > 0 ? matching : layers).slice(0, readLimit(maxChunks));
      res.json({ success: true, chunks } satisfies DocumentChunks);
    },
  );

  function requireMemoryPath(): string {
    if (!resolvedPaths.memoryPath) throw new Refusal(500, 'Memory path not configured');
    return resolvedPaths.memoryPath;
  }

  return router;
}

function readLimit(maxChunks: unknown): number {
  const isGiven = typeof maxChunks === 'number' && maxChunks > 0;
  return isGiven ? Math.min(MAX_CHUNK_COUNT, Math.floor(maxChunks)) : DEFAULT_CHUNK_COUNT;
}
