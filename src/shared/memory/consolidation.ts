import type { JsonRecord } from '../values/unknown-values.js';

/**
 * How old memories are that are summed up, in days. What begins by itself goes on from there each night; what was said in
 * the last days is still wanted word for word.
 */
export const DIGEST_AGE_DAYS = { byHand: 60, byItself: 3 };

/** What `GET /api/jobs/consolidation/pending` answers: the months that hold memories without a memo. */
export type PendingGroups = {
  totalCandidates: number;
  totalGroups: number;
  /** `size` counts the memories without a memo, `total` all of the group. */
  pending: { key: string; size: number; total: number }[];
  consolidatedItemCount: number;
  /** About how often a model is asked: by a run that sums up no more than usual, and until nothing is left. */
  requests: { nextRun: number; all: number };
};

/** What `POST /api/jobs/consolidation/queue` answers: a job for each group, which run one after the other. */
export type QueuedGroups = { ok: true; jobs: { id: string; key: string }[] };

/** The last run, as the file of all profiles keeps it. */
export type ConsolidationSummary = {
  timestamp: string;
  durationMs: number;
  trigger: string;
  model: string;
  provider?: string;
  groupsProcessed: number;
  memosCreated: number;
  itemsCovered: number;
  totalCandidates: number;
  totalGroups: number;
  /** When the run began. */
  pendingGroups: number;
  /** Those of which some memories are still to be summed up. */
  groupsLeft: number;
  groups: { key: string; items: number; memoId: string }[];
};

/** What `GET /api/jobs/consolidation/last-run` answers. */
export type LastConsolidation = { summary: JsonRecord | null };
