import { type Request, Router } from 'express';
import type { DocumentChunks, IngestedDocumentsList } from '../../../src/shared/ingested-documents.js';
import { errorMessage, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { listPrivateProjects } from '../../utils/canvas/projects/private-projects.js';
import { listLayers } from '../../utils/knowledge/ingested-documents/document-layers.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../../utils/knowledge/ingested-documents/ingested-documents.js';
import { Refusal } from '../../utils/system/http/refusal.js';

const DEFAULT_CHUNK_COUNT = 20;
const MAX_CHUNK_COUNT = 100;

/** Shows what the library of documents holds. */
export function createDocumentLibraryRoutes(
  context: Pick<RouteContext, 'debugLog' | 'resolvedPaths' | 'projectIndexUtils'>,
) {
  const { debugLog, resolvedPaths } = context;
  const router = Router();

  router.get('/list-ingested-documents', async (req, res) => {
    const memoryPath = requireMemoryPath();
    try {
      const { documents, version, lastUpdated } = await readVisible(req, memoryPath);
      const totalDocuments = documents.length;
      res.json({
        success: true,
        documents,
        totalDocuments,
        indexVersion: version,
        lastUpdated,
      } satisfies IngestedDocumentsList);
    } catch (error) {
      res.status(500).json({ error: 'Failed to list ingested documents', details: errorMessage(error) });
    }
  });

  router.post('/get-document-chunks', async (req, res) => {
    const memoryPath = requireMemoryPath();
    const { chunkQuery, maxChunks, ...request } = recordOf(req.body);
    const sourceName = textOf(request.sourceName);
    if (!sourceName) throw new Refusal(400, 'sourceName is required');
    try {
      const options = { includeContent: true };
      const found = await embeddedSearchDocuments(memoryPath, sourceName, options, debugLog);
      const { documents } = await readVisible(req, memoryPath);
      const visible = new Set(documents.map(({ id }) => id));
      const layers = found.filter(({ id }) => visible.has(id)).flatMap(listLayers);
      const needle = textOf(chunkQuery).trim().toLowerCase();
      const matching = layers.filter(({ fullContent }) => fullContent.toLowerCase().includes(needle));
      const chunks = (matching.length > 0 ? matching : layers).slice(0, readLimit(maxChunks));
      res.json({ success: true, chunks } satisfies DocumentChunks);
    } catch (error) {
      res.status(500).json({ error: 'Failed to get document content', details: errorMessage(error) });
    }
  });

  /** Programs outside see nothing of a project that the user keeps from them. */
  async function readVisible({ kestrelbayActor }: Request, memoryPath: string) {
    const index = await embeddedGetDocumentsIndexForAPI(memoryPath, debugLog);
    if (!kestrelbayActor) return index;
    const kept = await listPrivateProjects(context.projectIndexUtils);
    return {
      ...index,
      documents: index.documents.filter(({ projectId }) => !projectId || !kept.has(projectId)),
    };
  }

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
