/** A thought about the user's life that is given back to them once a day. */
export type DailyInsight = {
  id: string;
  content: string;
  flavor: string | null;
  /** What it was drawn from. */
  sourceMemoryIds: string[];
  sourceKeystoneIds: string[];
  /** Told in Lumora's own voice. */
  lumoraVoiced: boolean;
  authorModel: string | null;
  /** It resembles an earlier one, and so did a second attempt. */
  nearDuplicate: boolean;
  /** A local day, such as 2026-05-01. */
  insightDate: string | null;
  timestamp: string | null;
  revealedAt: string | null;
};

/** What `GET /api/daily-insights/history` answers. */
export type DailyInsights = { insights: DailyInsight[]; total: number };

/** What `GET /api/daily-insight/today` answers. */
export type TodaysInsight =
  | { state: 'revealed'; insight: DailyInsight }
  /** The archive holds `current` texts of the user's own, and `memoriesNeeded` more are needed. */
  | { state: 'locked'; current: number; threshold: number; memoriesNeeded: number }
  /** An anniversary may still change the flavor. */
  | { state: 'available'; flavor: string; lumoraActive: boolean };

/** What `POST /api/daily-insight/generate` answers; `idempotent` when today's had been revealed before. */
export type RevealedInsight = { insight: DailyInsight; idempotent?: true };

/** What `GET /api/daily-insight/provenance/:id` answers: what still exists of an insight's sources. */
export type InsightProvenance = {
  insight: DailyInsight;
  sources: {
    id: string;
    type: string | null;
    content: string;
    timestamp: string | null;
    tags: string[];
    /** Where a public post can be read. */
    permalink: string | null;
  }[];
  keystones: { id: string; category: string; content: string; importance?: number }[];
};
