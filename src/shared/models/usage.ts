import { ownValue } from '../values/unknown-values.js';
import { PROVIDERS } from './catalog.js';

/** Says "user" in a request for work that also runs by itself, and that somebody has asked for this time. */
export const STARTER_HEADER = 'x-kestrelbay-started-by';

/** As the provider counts them. */
export type TokenCounts = {
  /** With all providers but those that speak like Anthropic, these include what was read from the cache or written to it. */
  inputTokens: number;
  outputTokens: number;
  cacheReadTokens: number;
  cacheCreationTokens: number;
};

type PromptCounts = Omit<TokenCounts, 'outputTokens'>;

/** All that a request has brought along, also what the provider knew already. */
export function countPromptTokens(provider: string, counts: PromptCounts): number {
  const { inputTokens, cacheReadTokens, cacheCreationTokens } = counts;
  const countsApart = ownValue(PROVIDERS, provider)?.dialect === 'anthropic';
  return countsApart ? inputTokens + cacheReadTokens + cacheCreationTokens : inputTokens;
}

/** Of these, what the cache has nothing to do with. */
export function countPlainTokens(provider: string, counts: PromptCounts): number {
  return Math.max(
    0,
    countPromptTokens(provider, counts) - counts.cacheReadTokens - counts.cacheCreationTokens,
  );
}

export type UsageCounts = TokenCounts & {
  /** Billed items that a per-resource service returned. */
  resourceCount: number;
};

/** The prices that applied to one call. It is stored with the call, so later price changes leave it alone. */
export type PriceSnapshot = {
  inputPerM: number;
  outputPerM: number;
  cacheReadPerM: number;
  cacheWritePerM: number;
  perCallCost: number;
  perResourcePrice: number;
  /** Units of a quota that is not money; never part of a cost. */
  unitsPerCall: number;
  tier: string;
  verifiedAt: string | null;
};

/** One outside call or local run. */
export type UsageEntry = {
  timestamp: string;
  provider: string;
  model: string;
  route: string | null;
  feature: string | null;
  usage: UsageCounts;
  pricing: PriceSnapshot | null;
  /** US dollars. */
  cost: number;
  priceMissing: boolean;
  projectId: string | null;
  contextVariant: string | null;
  /** The user has started this work, which otherwise runs by itself. */
  isByHand?: boolean;
};

export type UsageBucket = {
  key: string;
  calls: number;
  cost: number;
  /** Without those that were read from the cache or written to it, whoever counts. */
  inputTokens: number;
  outputTokens: number;
  cacheReadTokens: number;
  cacheCreationTokens: number;
  units: number;
  /** The calls that are marked `isByHand`; missing without any. */
  byHand?: { calls: number; cost: number };
};

export type UsageSummary = {
  totalCalls: number;
  totalCost: number;
  totalTokens: { input: number; output: number; cacheRead: number; cacheCreation: number };
  cacheSavings: number;
  priceMissingCount: number;
  unitsByProvider: Record<string, number>;
  byProvider: UsageBucket[];
  byModel: UsageBucket[];
  byFeature: UsageBucket[];
  /** The days with calls, oldest first. */
  byDay: UsageDay[];
};

/** A day of the user's calendar, such as 2026-05-01. */
export type UsageDay = { day: string; calls: number; cost: number };

export type UsageLogFile = { yearMonth: string; filePath: string; sizeBytes: number };

export type UsagePeriod = 'today' | '7d' | '30d' | 'all';

/** What `GET /api/usage/summary` answers. */
export type UsageSummaryAnswer = UsageSummary & { period: string; since: string | null; until: null };

/** What `GET /api/usage/list` answers: the newest first. */
export type UsageListAnswer = { entries: UsageEntry[] };

export type UsageFilesAnswer = { files: UsageLogFile[]; logsDir: string | null };
