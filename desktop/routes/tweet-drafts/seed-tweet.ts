import { Router } from 'express';
import type { OtherAccounts } from '#shared/writing/tweet-drafts.js';
import type { RouteContext } from '../../server/route-context.js';
import { findAccountTweets } from '../../utils/feeds/tweet-drafts/account-tweets.js';
import { pickSeedTweet } from '../../utils/feeds/tweet-drafts/past-tweets.js';
import { readProfile } from '../../utils/feeds/tweet-drafts/tweets-profile.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { requireProfileRoot } from '../../utils/system/profiles/profile-root.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';
import { findMemoryManager } from './find-memory-manager.js';

type SeedContext = DraftsContext & Pick<RouteContext, 'getMemoryManager' | 'resolvedPaths'>;

/** Without something to start from, drafts return to the same few themes. */
export function createSeedTweetRoutes(context: SeedContext) {
  const { resolvedPaths, clock } = context;

  async function readHandle(): Promise<string> {
    try {
      return (await readProfile(requireDraftsFolder(context))).handle;
    } catch {
      // No profile is active, so none names an account.
      return '';
    }
  }

  const router = Router();

  router.get(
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

  router.get('/tweet-drafts/other-accounts', async (_req, res) => {
    const memories = (await findMemoryManager(context)?.getMemories()) ?? [];
    const { otherAccounts } = await findAccountTweets(memories, await readHandle());
    res.json({ accounts: otherAccounts } satisfies OtherAccounts);
  });

  return router;
}
