import type { RecentRouting } from '#shared/models/routing.js';
import type { UsageLog } from '../usage-log/usage-log.js';
import { REGISTRY } from './background-functions.js';

const WINDOW_HOURS = 24;
const MAX_ENTRIES = 5000;

/** Counts where background work really went. Chats do not count: a cloud model picked there is no leak of the dial. */
export async function summarizeRecentRouting(
  usageLog: Pick<UsageLog, 'listEntries'> | null | undefined,
  sinceMs: number,
): Promise<RecentRouting> {
  const uncounted = { local: 0, cloud: 0, windowHours: WINDOW_HOURS, available: false };
  if (!usageLog) return uncounted;
  const features = new Set<string | null>(REGISTRY.flatMap((entry) => entry.usageFeatures));
  try {
    const since = new Date(sinceMs).toISOString();
    const entries = await usageLog.listEntries({ since, limit: MAX_ENTRIES });
    const background = entries.filter((entry) => features.has(entry.feature));
    const local = background.filter((entry) => entry.provider === 'local').length;
    return { ...uncounted, local, cloud: background.length - local, available: true };
  } catch {
    // A count that could not be taken must not look like a count of zero.
    return uncounted;
  }
}
