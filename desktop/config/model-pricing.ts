import type { PriceSnapshot } from '#shared/models/usage.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { MODEL_PRICING, type PriceRow } from './model-price-table.js';

const MILLION = 1_000_000;

/** The counts of one call. The three prompt buckets do not overlap. */
export type BilledCounts = {
  inputTokens?: number;
  outputTokens?: number;
  cacheReadTokens?: number;
  cacheWriteTokens?: number;
  resourceCount?: number;
};

/** Only the exact id has a price: a similar model may cost ten times as much. */
export function getModelPricing(provider: string, model: string): Readonly<PriceRow> | null {
  const rows = ownValue(MODEL_PRICING, provider);
  if (!rows || !model) return null;
  return ownValue(rows, model) ?? ownValue(rows, '*') ?? null;
}

/** `promptTokens` is the whole prompt, cached or not: its size decides the price tier. */
export function snapshotPricing(provider: string, model: string, promptTokens = 0): PriceSnapshot | null {
  const row = getModelPricing(provider, model);
  if (!row) return null;
  const { longPrompts } = row;
  const long = longPrompts && promptTokens > longPrompts.from * 1000 ? longPrompts : undefined;
  const inputFactor = long?.input ?? 1;
  return {
    inputPerM: row.input * inputFactor,
    outputPerM: row.output * (long?.output ?? 1),
    cacheReadPerM: row.cacheRead * inputFactor,
    cacheWritePerM: row.cacheWrite * inputFactor,
    perCallCost: row.perCallCost ?? 0,
    perResourcePrice: row.perResourcePrice ?? 0,
    unitsPerCall: row.unitsPerCall ?? 0,
    tier: long ? `above-${long.from}k` : 'base',
    verifiedAt: row.verifiedAt,
  };
}

/** US dollars, not rounded. */
export function computeCost(counts: BilledCounts, prices: PriceSnapshot | null): number {
  if (!prices) return 0;
  return (
    ((counts.inputTokens ?? 0) / MILLION) * prices.inputPerM +
    ((counts.outputTokens ?? 0) / MILLION) * prices.outputPerM +
    ((counts.cacheReadTokens ?? 0) / MILLION) * prices.cacheReadPerM +
    ((counts.cacheWriteTokens ?? 0) / MILLION) * prices.cacheWritePerM +
    prices.perCallCost +
    (counts.resourceCount ?? 0) * prices.perResourcePrice
  );
}
