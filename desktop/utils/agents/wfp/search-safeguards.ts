import { localDay } from '#shared/values/local-day.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import {
  contentKeyOf,
  normalizeSearchResult,
  readStatus,
  type WayfoldSearchResult,
} from './search-results.js';

type SearchLimits = {
  /** From 1 to 25; 0 and what is no number mean 10. */
  limit?: number;
  types?: string[];
  excludeTypes?: string[];
  /** Leaves out keystones that were replaced. On unless it is false. */
  currentOnly?: boolean;
  includeSensitive?: boolean;
  minScore?: number;
  excludeStale?: boolean;
};

/** What the index of keystones knows; their copies among the memories never change. All by `contentKeyOf`. */
export type KeystoneOverlay = {
  liveKeystoneContents?: ReadonlySet<string>;
  sensitiveKeystoneContents?: ReadonlySet<string>;
  /** The day from which on each should be confirmed anew. */
  staleByContentKey?: ReadonlyMap<string, string>;
};

/** What was left out of a search, and what could not be judged. */
type FilterReport = {
  limit: number;
  types: string[] | null;
  exclude_types: string[] | null;
  current_only: boolean;
  include_sensitive: boolean;
  min_score: number | null;
  relevance_scores: 'present' | 'unavailable';
  /** Few records say how private they are. */
  sensitivity_filtering: 'where_classified_v1';
  keystone_index_overlay: 'not_applicable' | 'applied' | 'unavailable';
  exclude_stale: boolean;
  stale_labeling: 'where_dated_v1' | 'unavailable';
};

type Candidate = { result: WayfoldSearchResult; status: string; key: string };

const DEFAULT_LIMIT = 10;
const MAX_LIMIT = 25;
const LIVE_STATUSES = ['approved', 'active'];

export function clampLimit(limit: unknown, { fallback = DEFAULT_LIMIT, max = MAX_LIMIT } = {}): number {
  const wanted = Math.trunc(Number(limit)) || fallback;
  return Number.isFinite(wanted) ? Math.min(Math.max(wanted, 1), max) : fallback;
}

/** Keeps from outside tools what is not theirs to see, whatever they do with the rest, and says so. */
export function applySearchSafeguards(
  records: unknown,
  options: SearchLimits & KeystoneOverlay & { today?: string } = {},
): { results: WayfoldSearchResult[]; filters_applied: FilterReport } {
  const { liveKeystoneContents, staleByContentKey, minScore, today = localDay(Date.now()) } = options;
  const limit = clampLimit(options.limit);
  const types = orNull(options.types);
  const excludeTypes = orNull(options.excludeTypes);
  const currentOnly = options.currentOnly !== false;
  const includeSensitive = options.includeSensitive === true;
  const excludeStale = options.excludeStale === true;
  const floor = Number.isFinite(minScore) ? (minScore ?? null) : null;

  const isAllowed = ({ result: { type, sensitivity }, status, key }: Candidate) => {
    if (types && !types.includes(type)) return false;
    if (excludeTypes?.includes(type)) return false;
    if (sensitivity === 'high' && !includeSensitive) return false;
    if (type !== 'keystone') return true;
    // Proposals are the user's to decide on before anybody acts on them.
    if (status === 'pending') return false;
    if (!currentOnly) return true;
    return (!status || LIVE_STATUSES.includes(status)) && liveKeystoneContents?.has(key) !== false;
  };
  const found = listOf(records)
    .flatMap((record) => toCandidate(record, options))
    .filter(isAllowed)
    .map(({ result, key }): WayfoldSearchResult => {
      const staleDay = result.type === 'keystone' ? staleByContentKey?.get(key) : undefined;
      return staleDay && staleDay <= today ? { ...result, stale: true } : result;
    })
    .filter(({ stale }) => !(stale && excludeStale));

  return {
    results: found
      // Finds by their words have no score, and are no worse for it.
      .filter(({ score }) => floor === null || score === undefined || score >= floor)
      .slice(0, limit),
    filters_applied: {
      limit,
      types,
      exclude_types: excludeTypes,
      current_only: currentOnly,
      include_sensitive: includeSensitive,
      min_score: floor,
      relevance_scores: found.some(({ score }) => score !== undefined) ? 'present' : 'unavailable',
      sensitivity_filtering: 'where_classified_v1',
      keystone_index_overlay: !currentOnly
        ? 'not_applicable'
        : liveKeystoneContents
          ? 'applied'
          : 'unavailable',
      exclude_stale: excludeStale,
      stale_labeling: staleByContentKey ? 'where_dated_v1' : 'unavailable',
    },
  };
}

function toCandidate(record: unknown, { sensitiveKeystoneContents }: KeystoneOverlay): Candidate[] {
  if (!isRecord(record)) return [];
  const key = contentKeyOf(record.content);
  // Whatever kind of memory it is: an event of the timeline can say the same as the keystone that was made from it.
  const isSensitive = sensitiveKeystoneContents?.has(key);
  const result = normalizeSearchResult(isSensitive ? { ...record, sensitivity: 'high' } : record);
  return result ? [{ result, status: readStatus(record), key }] : [];
}

function orNull(types: string[] | undefined): string[] | null {
  return types && types.length > 0 ? types : null;
}
