import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { RouteContext } from '../../server/route-context.js';
import { createSafeFetch, type SafeFetch } from '../../utils/system/http/safe-fetch.js';
import { createDraftNowRoute } from './draft-now.js';
import { createProfileRoutes } from './profile.js';
import { createQueueRoutes } from './queue.js';
import { createSeedTweetRoutes } from './seed-tweet.js';
import { createSourceRoutes } from './sources.js';
import { createToneProfileRoutes } from './tone-profile.js';

type TweetDraftsContext = Pick<
  RouteContext,
  | 'clock'
  | 'debugLog'
  | 'errands'
  | 'getMemoryManager'
  | 'getProfileDir'
  | 'notificationStore'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'writeText'
>;

/** Tweets that are drafted in the user's voice. Nothing here can post one. */
export function createTweetDraftsRoutes(
  { clock = systemClock, ...members }: TweetDraftsContext,
  { safeFetch = createSafeFetch() }: { safeFetch?: SafeFetch } = {},
) {
  const context = { ...members, clock };
  return Router().use(
    createProfileRoutes(context),
    createDraftNowRoute(context),
    createToneProfileRoutes(context),
    createSeedTweetRoutes(context),
    createSourceRoutes({ ...context, safeFetch }),
    // The last one, since its paths with an id would take those of the others.
    createQueueRoutes(context),
  );
}
