import type { JsonRecord } from '../values/unknown-values.js';

/** What a program other than the interface has asked of the API. */
export type ActivityEntry = {
  timestamp: string;
  actor: string;
  source: string;
  clientId: string | null;
  method: string;
  path: string;
  query: JsonRecord;
  statusCode: number | null;
  latencyMs: number | null;
};

/** Counts of the whole log, also where only some of its entries were asked for. */
export type ActivitySummary = {
  total: number;
  last24hCount: number;
  byActorLast24h: Record<string, number>;
  byClientLast24h: Record<string, number>;
};

/** What `GET /api/agent-activity/list` answers, newest first. */
export type ActivityReport = {
  entries: ActivityEntry[];
  /** Of all that were asked for, also those beyond the limit. */
  count: number;
  summary: ActivitySummary;
};

/** What `POST /api/agent-activity/clear` answers; without success the log is still there. */
export type ActivityCleared = { success: boolean };

/** What `GET /api/partnerships/nudge-status` answers. */
export type PartnershipNudge =
  | { shouldNudge: false; reason: string; partnerId?: string }
  | {
      shouldNudge: true;
      reason: string;
      activeProfile: string;
      recentClientIds: string[];
      recentActivityCount: number;
    };
