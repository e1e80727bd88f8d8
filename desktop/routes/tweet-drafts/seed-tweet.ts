import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { pickSeedTweet } from '../../utils/feeds/tweet-drafts/past-tweets.js';
import { readProfile } from '../../utils/feeds/tweet-drafts/tweets-profile.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { requireProfileRoot } from '../../utils/system/profiles/profile-root.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';
import { findMemoryManager } from './find-memory-manager.js';

type SeedContext = DraftsContext & Pick<RouteContext, 'getMemoryManager' | 'resolvedPaths'>;

/** Without something to start from, drafts return to the same few themes. */
export function createSeedTweetRoute(context: SeedContext) {
  const { resolvedPaths, clock } = context;

  async function readHandle(): Promise<string> {
    try {
      return (await readProfile(requireDraftsFolder(context))).handle;
    } catch {
      // No profile is active, so none names an account.
      return '';
    }
  }

  return Router().get(
    '/tweet-drafts/seed-tweet/random',
    onFailure({ error: 'Failed to fetch seed tweet' }),
    async (_req, res) => {
      const memoryManager = findMemoryManager(context);
      if (!memoryManager) {
        res.json({ tweet: null });
        return;
      }
      const profileRoot = requireProfileRoot(resolvedPaths);
      const handle = await readHandle();
      res.json(await pickSeedTweet(memoryManager, { handle, profileRoot, random: clock.random }));
    },
  );
}
