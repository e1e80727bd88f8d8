import { DAY_MS } from '#shared/values/durations.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** After so many days a section may no longer hold, unless the profile itself says otherwise. */
const TTL_DEFAULTS = {
  core_profile: 90,
  tools_and_workflows: 60,
  communication_style: 90,
  working_patterns: 60,
  domain_expertise: 90,
  values_and_priorities: 180,
  dynamic_context: 7,
  interaction_preferences: 30,
};

/** How old each section of a profile is. What has no time of its own is as old as the profile, or as this answer. */
export function measureFreshness(profile: JsonRecord, nowMs: number) {
  const stored = recordOf(profile.section_freshness);
  return Object.fromEntries(
    Object.entries(TTL_DEFAULTS).map(([section, usualDays]) => {
      const entry = recordOf(stored[section]);
      const updated_at =
        [entry.updated_at, profile.generated_at].find(isTime) ?? new Date(nowMs).toISOString();
      const ttl_days = typeof entry.ttl_days === 'number' && entry.ttl_days ? entry.ttl_days : usualDays;
      const daysSinceUpdate = wholeDaysBetween(Date.parse(updated_at), nowMs);
      const percentOfTTL = Math.round((daysSinceUpdate * 100) / ttl_days);
      const isStale = daysSinceUpdate > ttl_days;
      return [section, { updated_at, ttl_days, daysSinceUpdate, percentOfTTL, isStale }];
    }),
  );
}

export function wholeDaysBetween(startMs: number, endMs: number): number {
  return Math.floor((endMs - startMs) / DAY_MS);
}

function isTime(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}
