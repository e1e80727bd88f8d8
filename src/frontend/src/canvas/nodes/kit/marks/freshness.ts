import type { SectionFreshness } from '#shared/profile/profile.js';

/** Nodes keep what they were once told, by earlier versions too. */
export type KeptFreshness = Partial<SectionFreshness>;

const NEARLY_STALE_PERCENT = 75;

export function freshnessDotClass(freshness: KeptFreshness | undefined): string {
  if (!freshness) return '';
  if (freshness.isStale) return 'bg-grok';
  return (freshness.percentOfTTL ?? 0) >= NEARLY_STALE_PERCENT ? 'bg-sun' : 'bg-good';
}

export function freshnessTitle(freshness: KeptFreshness | undefined): string {
  if (!freshness) return '';
  const { daysSinceUpdate = 0, ttl_days = '?' } = freshness;
  return `Updated ${daysSinceUpdate}d ago (refreshes every ${ttl_days}d)`;
}
