/** What `GET /api/memory-info` answers: the archive in figures. */
export type MemoryStats = {
  totalEntries: number;
  /** Without the links between memories. */
  contentEntries: number;
  /** Those that a search can find: without links, and without what the Dream Cycle has archived. */
  liveEntries: number;
  memoCount: number;
  edgeCount: number;
  typeCounts: Record<string, number>;
  uniqueTags: number;
  /** An estimate of how many tell something of the user. */
  relevantMemories: number;
  /** ISO times, or "Unknown". */
  timeRange: { start: string; end: string };
  sources: string[];
};
