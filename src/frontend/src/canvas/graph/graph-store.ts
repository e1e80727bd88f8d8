import { ApiError, getJson } from '#lib/server/api.js';
import type { GraphAnswer } from '#shared/graph/graph-answer.js';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { knownProjects } from '../../projects/project-list.js';
import {
  dropOutdatedCopy,
  findCopyTime,
  invalidateGraphCache,
  isCopyLeftOver,
  keepAnsweredCopy,
  readCopy,
  recentlySaved,
} from './graph-cache.js';
import { unsavedGraph } from './graph-saves.js';

export { saveGraph } from './graph-saves.js';

/**
 * Loads a graph; null when there is none of that id. Rejects when the server cannot tell: whoever took that for "no
 * graph" would save a new one over the user's own.
 */
export async function loadGraph(graphId: string): Promise<SavedGraph | null> {
  if (typeof graphId !== 'string' || graphId.includes('[object Object]')) {
    console.warn(`[graphStore] loadGraph called with invalid graphId: ${graphId}`);
    return null;
  }
  const known = unsavedGraph(graphId) ?? recentlySaved(graphId);
  if (known && !isCopyLeftOver(graphId)) return known;
  const answered = await askServer(graphId);
  if (!answered && isCopyOfDeleted(graphId)) invalidateGraphCache(graphId);
  // A save that began meanwhile is newer than the answer.
  const unsaved = unsavedGraph(graphId);
  if (unsaved) return unsaved;
  if (!answered) return readCopy(graphId);
  keepAnsweredCopy(graphId, answered);
  return answered;
}

/**
 * Graph ids come back with the names of projects: what was deleted in another browser must not stand in the next project of
 * that name. A copy that is younger than its project may be all that is left of a graph.
 */
function isCopyOfDeleted(graphId: string): boolean {
  const project = knownProjects().find(({ primaryGraphId }) => primaryGraphId === graphId);
  const writtenAt = findCopyTime(graphId);
  return writtenAt !== null && writtenAt < Date.parse(project?.createdAt ?? '');
}

async function askServer(graphId: string): Promise<SavedGraph | null> {
  try {
    const { graph, savedAt } = await getJson<GraphAnswer>(`/api/graph/${encodeURIComponent(graphId)}`);
    dropOutdatedCopy(graphId, savedAt ?? 0);
    return graph;
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== 404) throw error;
    console.log(`[graphStore] Graph ${graphId} is not on the server`);
    return null;
  }
}
