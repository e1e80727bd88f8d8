import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import type { OverlayConversationSummary } from '#shared/lumora/lumora-chat.js';
import type { IdentityItem, IdentitySphere, IdentityStats } from '#shared/lumora/lumora-identity.js';

type Answers = {
  /** Null where the server did not answer it. */
  sphere: IdentitySphere | null;
  stats: IdentityStats;
  timeline: IdentityItem[];
  conversations: OverlayConversationSummary[];
  revisions: number;
};

/** What the solar system is drawn from, out of what several routes answer. */
export function assembleSphereData({
  sphere,
  stats,
  timeline,
  conversations,
  revisions,
}: Answers): SphereData {
  return {
    seed: sphere?.seed || 'default',
    particles: sphere?.particles ?? [],
    timeline: timeline.flatMap(({ timestamp }) => timestamp || []),
    chats: conversations.map(({ createdAt, updatedAt }) => createdAt || updatedAt || null),
    revisions,
    keystones: sphere?.counts.keystones ?? 0,
    tokens: sphere?.counts.tokens ?? stats.estimatedTokens,
  };
}
