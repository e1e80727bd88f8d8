import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { pickSeedTweet } from '../../utils/feeds/tweet-drafts/past-tweets.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { requireProfileRoot } from '../../utils/system/profiles/profile-root.js';
import type { DraftsContext } from './drafts-context.js';
import { findMemoryManager } from './find-memory-manager.js';

type SeedContext = DraftsContext & Pick<RouteContext, 'getMemoryManager' | 'resolvedPaths'>;

/** Without something to start from, drafts return to the same few themes. */
export function createSeedTweetRoute(context: SeedContext) {
  const { resolvedPaths, clock } = context;
  return Router().get(
    '/tweet-drafts/seed-tweet/random',
    onFailure({ error: 'Failed to fetch seed tweet' }),
    async (_req, res) => {
      const memoryManager = findMemoryManager(context);
      const profileRoot = requireProfileRoot(resolvedPaths);
      res.json(
        memoryManager
          ? await pickSeedTweet(memoryManager, { profileRoot, random: clock.random })
          : { tweet: null },
      );
    },
  );
}
