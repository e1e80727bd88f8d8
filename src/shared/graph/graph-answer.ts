import type { SavedGraph } from './graph-records.js';

/** What `GET /api/graph/:graphId` answers. */
export type GraphAnswer = {
  graph: SavedGraph;
  /** When the server last saved it, in milliseconds since 1970; null for a graph from before that was noted. */
  savedAt: number | null;
};
