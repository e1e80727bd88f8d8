/** How old a section of the profile is, as the profile service tells it. */
export type SectionFreshness = {
  isStale?: boolean;
  /** How much of the time until the next refresh has passed. */
  percentOfTTL?: number;
  daysSinceUpdate?: number;
  ttl_days?: number;
};

const NEARLY_STALE_PERCENT = 75;

export function freshnessDotClass(freshness: SectionFreshness | undefined): string {
  if (!freshness) return '';
  if (freshness.isStale) return 'bg-grok';
  return (freshness.percentOfTTL ?? 0) >= NEARLY_STALE_PERCENT ? 'bg-sun' : 'bg-good';
}

export function freshnessTitle(freshness: SectionFreshness | undefined): string {
  if (!freshness) return '';
  const { daysSinceUpdate = 0, ttl_days = '?' } = freshness;
  return `Updated ${daysSinceUpdate}d ago (refreshes every ${ttl_days}d)`;
}
