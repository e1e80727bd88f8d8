/*
 * Counts logged decisions for each feature in one pass, together with the reasons given and the
 * latest time.
 */
import { ownValue } from '#shared/values/unknown-values.js';
import { OUTCOME, type RoutingDecision } from './routing-log.js';

type FeatureRouting = {
  local: number;
  cloudFallback: number;
  notRequested: number;
  reasons: Record<string, number>;
  lastAt: string;
};

/** What became of the decisions, by feature. */
export function summarizeDecisions(entries: RoutingDecision[]): Record<string, FeatureRouting> {
  const byFeature = new Map<string, FeatureRouting>();
  for (const { feature, outcome, reason, at } of entries) {
    const counts = byFeature.get(feature) ?? emptyCounts();
    byFeature.set(feature, counts);
    if (outcome === OUTCOME.LOCAL) counts.local += 1;
    else if (outcome === OUTCOME.CLOUD_FALLBACK) counts.cloudFallback += 1;
    else counts.notRequested += 1;
    // Looks at own fields only: for a reason such as "constructor", a plain object would otherwise
    // yield an inherited function.
    if (reason) counts.reasons[reason] = (ownValue(counts.reasons, reason) ?? 0) + 1;
    // Times in the log's ISO form sort as text, and the empty start value comes before them all.
    if (at > counts.lastAt) counts.lastAt = at;
  }
  return Object.fromEntries(byFeature);
}

function emptyCounts(): FeatureRouting {
  return { local: 0, cloudFallback: 0, notRequested: 0, reasons: {}, lastAt: '' };
}
