import type { JsonRecord } from '../values/unknown-values.js';

/** A memory that one night has archived, to judge that night by. */
export type ArchivedSample = {
  id: string;
  type: string;
  timestamp: string | null;
  phase: 'heuristic' | 'llm';
  reasonTags: string[];
  /** How its text begins; empty once it is deleted. */
  contentSnippet: string;
};

/** What one night did with the memories. */
export type DreamSummary = {
  timestamp: string;
  /** Who started it: `nightly`, `startup`, `chained`, `audit-dry-run` or `manual`. */
  trigger: string;
  dryRun: boolean;
  heuristicArchived: number;
  heuristicByReason: Record<string, number>;
  llmReviewed: number;
  llmArchived: number;
  llmLowQuality: number;
  llmValidated: number;
  /** Why the model has scored nothing, or what was wrong with its scores. */
  llmProblem?: string;
  orphanEdgesArchived: number;
  embeddingsRemoved: number;
  totalArchived: number;
  totalMemories: number;
  durationMs: number;
  archivedSamples: { heuristic: ArchivedSample[]; llm: ArchivedSample[] };
};

/** The result of the job, which goes on with Lumora's identity and the keystones. */
export type DreamResult = DreamSummary & {
  /** Who wrote a new note about themselves: model families, and `lumora`. */
  selfNotesGenerated: string[];
  keystoneAudit?: { proposalsCreated: number; checkinsDue: number };
};

/** What `GET /api/jobs/dream/stats` answers. */
export type DreamStats = {
  total: number;
  archived: number;
  reviewed: number;
  unreviewed: number;
  heuristicCandidates: number;
};

/** What `GET /api/jobs/dream/last-run` and `GET /api/jobs/dream/last-runs`, newest first, answer. */
export type LastDreamRun = { summary: JsonRecord | null };
export type LastDreamRuns = { runs: JsonRecord[] };

/** What `GET /api/jobs/dream/archived-sample` answers: some of the archive, drawn by chance. */
export type ArchiveSample = {
  totalArchived: number;
  sampleSize: number;
  items: (Omit<ArchivedSample, 'phase'> & { contentLength: number })[];
};

/** What `POST /api/jobs/dream/review-archived` answers: archived memories that a model would keep now. */
export type ArchiveReview = {
  totalSampled: number;
  reviewed: number;
  /** The best first. */
  candidates: RestoreCandidate[];
  candidateRate: number;
  batchFailures: number;
  retrySuccesses: number;
  autoRestore: AutoRestore;
  restored: number;
  restoreError: string | null;
};

/** What it answers where the archive holds nothing of the kind. */
export type EmptyReview = Pick<ArchiveReview, 'totalSampled' | 'reviewed' | 'candidates'> & {
  message: string;
};

/** What `POST /api/jobs/dream/review-archived` takes. */
export type ArchiveReviewRequest = {
  limit: number;
  reason: string;
  batchSize: number;
  autoRestore: AutoRestore;
};

export type RestoreCandidate = {
  id: string;
  type: string;
  timestamp: string | null;
  contentSnippet: string;
  contentLength: number;
  tags: string[];
  reviewScore: number;
  oldReason: string;
};

export const AUTO_RESTORE_CHOICES = ['off', 'score-gte-4', 'score-gte-3'] as const;
export type AutoRestore = (typeof AUTO_RESTORE_CHOICES)[number];

/** The least score with which a memory comes back by itself. */
export const RESTORED_FROM: Record<AutoRestore, number> = {
  off: Number.POSITIVE_INFINITY,
  'score-gte-4': 4,
  'score-gte-3': 3,
};

/** What `GET` and `POST /api/jobs/dream/settings` answer. */
export type DreamSettings = { enabled: boolean; frequencyNights: number; lastRunAt: string | null };

/** What `GET` and `POST /api/settings/archived-purge` answer. */
export type PurgeSettings = { enabled: boolean; retentionDays: number; maxPerRun: number };
