/*
 * Fetches what the identity screen needs in parallel and joins it into one object. Stats and
 * timeline must arrive, or the whole load fails; the other parts have an empty value to stand in
 * when the server refuses them. The sphere is not passed on as it comes but assembled from several
 * of the answers.
 */
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { ApiError, getJson } from '#lib/server/api.js';
import { loadAnswer } from '#lib/server/use-answer.js';
import type { OverlayConversationsAnswer } from '#shared/lumora/lumora-chat.js';
import type {
  IdentityBrief,
  IdentitySphere,
  IdentityStats,
  IdentityTimeline,
  KeystoneRevisions,
  LumoraKeystoneList,
} from '#shared/lumora/lumora-identity.js';
import type { DailyInsights } from '#shared/profile/daily-insight.js';
import { CONVERSATIONS_PATH } from '../chat/conversation/settle-tools.js';
import { assembleSphereData } from './assemble-sphere-data.js';

export type Identity = {
  stats: IdentityStats;
  timeline: IdentityTimeline;
  keystones: Pick<LumoraKeystoneList, 'approved' | 'pending'>;
  brief: IdentityBrief;
  insights: DailyInsights;
  /**
   * Also carries the chats and the number of revisions, which the tab labels use until those tabs
   * have lists of their own.
   */
  sphere: SphereData;
};

/** All that the screen shows at once. Only figures and notes are needed: without another part the rest still stands. */
export async function loadIdentity(): Promise<Identity> {
  // Names and requests are matched by position alone, so both lists must be changed together. Of
  // the revisions only the total is used, for which one entry is enough.
  const [stats, timeline, keystones, brief, sphere, insights, revisions, { conversations }] =
    await Promise.all([
      loadNeeded<IdentityStats>('Stats', '/api/lumora/identity/stats'),
      loadNeeded<IdentityTimeline>('Timeline', '/api/lumora/identity/timeline?limit=500'),
      loadPart<Identity['keystones']>('/api/lumora/keystones', { approved: [], pending: [] }),
      loadPart<IdentityBrief>('/api/lumora/identity/brief', { brief: null, generatedAt: null }),
      loadPart<IdentitySphere | null>('/api/lumora/identity/sphere-data', null),
      loadPart<DailyInsights>('/api/daily-insights/history?limit=500', { insights: [], total: 0 }),
      loadPart<KeystoneRevisions>('/api/lumora/keystones/revisions?limit=1', { entries: [], total: 0 }),
      loadPart<OverlayConversationsAnswer>(CONVERSATIONS_PATH, { conversations: [] }),
    ]);
  return {
    stats,
    timeline,
    keystones,
    brief,
    insights,
    sphere: assembleSphereData({
      sphere,
      stats,
      timeline: timeline.items,
      conversations,
      revisions: revisions.total,
    }),
  };
}

function loadNeeded<T>(name: string, path: string): Promise<T> {
  // The name tells the user which of the needed requests failed; errors of other kinds pass
  // through unchanged.
  return getJson<T>(path).catch((error) => {
    throw error instanceof ApiError ? new Error(`${name}: ${error.message}`) : error;
  });
}

/** Where a tab shows more of the same answer, it has it at once. */
function loadPart<T>(path: string, without: T): Promise<T> {
  return loadAnswer<T>(path).catch((error) => {
    // Anything but an ApiError is thrown on and, through Promise.all, fails the whole load even
    // for an optional part.
    if (error instanceof ApiError) return without;
    throw error;
  });
}
