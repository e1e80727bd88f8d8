import type { LumoraKeystone } from '#shared/lumora/lumora-identity.js';

/** Above this number of active keystones, Lumora is asked to merge and retire rather than to keep. */
export const SOFT_CAP_ACTIVE_KEYSTONES = 40;

/** In the order in which the categories first occur. */
export function groupByCategory(keystones: LumoraKeystone[]): Map<string, LumoraKeystone[]> {
  const groups = new Map<string, LumoraKeystone[]>();
  for (const keystone of keystones) {
    const category = categoryOf(keystone);
    groups.set(category, [...(groups.get(category) ?? []), keystone]);
  }
  return groups;
}

export function categoryOf({ category }: LumoraKeystone): string {
  return category?.toLowerCase() || 'general';
}
