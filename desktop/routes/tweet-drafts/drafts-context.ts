import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type DraftsContext = Pick<RouteContext, 'debugLog' | 'getProfileDir'> & { clock: Clock };

/** Where the active profile keeps its drafts. Asked again by each request, as the profile may change. */
export function requireDraftsFolder({ getProfileDir }: Pick<DraftsContext, 'getProfileDir'>): string {
  try {
    return join(getProfileDir(), 'tweet-drafts');
  } catch {
    throw new Refusal(503, 'No active profile');
  }
}
