import { DIGEST_AGE_DAYS } from '#shared/memory/consolidation.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';

export type ConsolidationOptions = ReturnType<typeof readConsolidationOptions>;

/** How old memories are, in days, when they are summed up. */
export type AgeRange = { olderThanDays: number; newerThanDays?: number };

export function readConsolidationOptions(options: JsonRecord) {
  const groupKeys = listOf(options.groupKeys).map(String);
  return {
    ...readAgeRange(options),
    maxItemsPerGroup: Math.max(1, readAmount(options.maxItemsPerGroup) ?? 200),
    maxGroups: readAmount(options.maxGroups) ?? 3,
    /** Whatever `maxGroups` says. */
    isForAllGroups: options.processAllGroups === true,
    /** Without any, all groups are looked at. */
    groupKeys: groupKeys.length > 0 ? new Set(groupKeys) : undefined,
    /** False for whoever wants old memories summed up and nothing else: none of them is set aside then. */
    isDreamWanted: options.withDreamCycle !== false,
    /** Missing in a run that the user has started. */
    trigger: textOf(options._trigger) || undefined,
  };
}

export function readAgeRange({ olderThanDays, newerThanDays }: JsonRecord): AgeRange {
  return {
    olderThanDays: readAmount(olderThanDays) ?? DIGEST_AGE_DAYS.byHand,
    newerThanDays: readAmount(newerThanDays),
  };
}

/** Numbers may come as texts. */
function readAmount(value: unknown): number | undefined {
  const amount = typeof value === 'number' ? value : Number.parseFloat(textOf(value));
  return amount >= 0 ? amount : undefined;
}
