import {
  countPlainTokens,
  countPromptTokens,
  type PriceSnapshot,
  type UsageCounts,
  type UsageEntry,
} from '#shared/models/usage.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { computeCost, snapshotPricing } from '../../../config/model-pricing.js';
import { isStartedByHand } from './started-by-hand.js';

export type UsageRecord = {
  provider: string;
  model: string;
  route?: string | null;
  feature?: string | null;
  /** Counts under our own names or under those of a provider's usage report. */
  usage?: object | null;
  projectId?: string | null;
  contextVariant?: string | null;
};

export function createUsageEntry(record: UsageRecord, nowMs: number): UsageEntry {
  const { provider, model } = record;
  const usage = readCounts(record.usage);
  const billed = {
    ...usage,
    inputTokens: countPlainTokens(provider, usage),
    cacheWriteTokens: usage.cacheCreationTokens,
  };
  const pricing = snapshotPricing(provider, model, countPromptTokens(provider, usage));
  return {
    timestamp: new Date(nowMs).toISOString(),
    provider,
    model,
    route: record.route || null,
    feature: record.feature || null,
    usage,
    pricing,
    cost: computeCost(billed, pricing),
    priceMissing: pricing === null,
    projectId: record.projectId ?? null,
    contextVariant: record.contextVariant ?? null,
    ...(isStartedByHand() && { isByHand: true }),
  };
}

/** An entry as it stands in a ledger file, where an older or damaged line may lack any field. */
export function parseUsageEntry(line: unknown): UsageEntry | null {
  if (!isRecord(line) || typeof line.timestamp !== 'string') return null;
  return {
    timestamp: line.timestamp,
    provider: textOf(line.provider),
    model: textOf(line.model),
    route: textOf(line.route) || null,
    feature: textOf(line.feature) || null,
    usage: readCounts(line.usage),
    pricing: readPricing(line.pricing),
    cost: readNumber(line.cost),
    priceMissing: line.priceMissing === true,
    projectId: textOf(line.projectId) || null,
    contextVariant: textOf(line.contextVariant) || null,
    ...(line.isByHand === true && { isByHand: true }),
  };
}

function readCounts(usage: unknown): UsageCounts {
  const report = recordOf(usage);
  return {
    inputTokens: readNumber(report.inputTokens ?? report.input_tokens),
    outputTokens: readNumber(report.outputTokens ?? report.output_tokens),
    cacheReadTokens: readNumber(report.cacheReadTokens ?? report.cache_read_input_tokens),
    cacheCreationTokens: readNumber(report.cacheCreationTokens ?? report.cache_creation_input_tokens),
    resourceCount: readNumber(report.resourceCount),
  };
}

function readPricing(pricing: unknown): PriceSnapshot | null {
  if (!isRecord(pricing)) return null;
  return {
    inputPerM: readNumber(pricing.inputPerM),
    outputPerM: readNumber(pricing.outputPerM),
    cacheReadPerM: readNumber(pricing.cacheReadPerM),
    cacheWritePerM: readNumber(pricing.cacheWritePerM),
    perCallCost: readNumber(pricing.perCallCost),
    perResourcePrice: readNumber(pricing.perResourcePrice),
    unitsPerCall: readNumber(pricing.unitsPerCall),
    tier: textOf(pricing.tier) || 'base',
    verifiedAt: textOf(pricing.verifiedAt) || null,
  };
}

function readNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
