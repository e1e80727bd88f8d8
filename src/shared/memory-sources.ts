/** One folder of the memory store, as `GET /api/memory-sources` lists it among its `sources`. */
export type MemorySource = {
  name: string;
  path: string;
  subfolders: string[];
  /** Files in the folder itself and in its subfolders, not deeper. */
  fileCount: number;
};

/** What the beginning and the name of a file tell of it. */
export type SourceFileDetails = {
  type: 'conversation' | 'graph' | 'unknown';
  title?: string;
  messageCount?: number;
  nodeCount?: number;
  edgeCount?: number;
};
