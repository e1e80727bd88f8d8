/** One folder of the memory store, as `GET /api/memory-sources` lists it among its `sources`. */
export type MemorySource = {
  name: string;
  path: string;
  subfolders: string[];
  /** Files in the folder itself and in its subfolders, not deeper. */
  fileCount: number;
};

/** What `GET /api/memory-sources` answers. */
export type MemorySources = { sources: MemorySource[] };

/** What the beginning and the name of a file tell of it. */
export type SourceFileDetails = {
  type: 'conversation' | 'graph' | 'unknown';
  title?: string;
  messageCount?: number;
  /** When the last message was written, ISO 8601. An import gives old conversations new files. */
  lastTimestamp?: string;
  nodeCount?: number;
  edgeCount?: number;
};

export type SourceFile = SourceFileDetails & {
  /** For notes in nested folders, the path to it. */
  name: string;
  path: string;
  size: number;
  /** ISO 8601. */
  modified: string;
};

/** What `GET /api/memory-sources/:source/:subfolder/files` answers, newest first. */
export type SourceFiles = { source: string; subfolder: string; files: SourceFile[] };
