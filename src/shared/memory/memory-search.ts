import type { JsonRecord } from '../values/unknown-values.js';

/** A memory as the routes answer it. Notebook pages and documents come in the same form. */
export type MemoryRecord = {
  id?: string;
  type: string;
  content: string;
  /** ISO 8601. */
  timestamp?: string;
  tags?: string[];
  data?: JsonRecord;
};

/** What `GET /api/memory-search?meta=1` answers; without `meta`, it answers the results alone. */
export type MemorySearchAnswer = {
  results: (MemoryRecord & { neighborCount?: number })[];
  /** The mode is `substring` where nothing was looked for by its meaning. */
  appliedFilters: { scope: string; filters: object; mode: string };
  resultCount: number;
  /**
   * With `everything=true`, which also finds keystones and the timeline: the words that tell what is looked for, by what all
   * their forms begin with, in small letters and without accents.
   */
  words?: string[];
};

/** What `POST /api/memory-search/further` takes: which of the things that hold all words are to come next. */
export type FurtherRequest = {
  text: string;
  /** Also what memos sum up. */
  isRaw: boolean;
  profileId?: string;
  /** What is shown already. */
  knownIds: string[];
  /** Only of this kind and source; empty for all. */
  kind?: string;
  source?: string;
  max: number;
};

/** The newest of them, and how many are left after these, by kind and source. */
export type FurtherResults = {
  results: MemoryRecord[];
  left: { kind: string; source: string; count: number }[];
};

/** What `GET /api/memo/:id/linked` answers: the memories that a memo sums up. */
export type LinkedMemories = { memo: MemoryRecord | null; originals: MemoryRecord[]; count: number };
