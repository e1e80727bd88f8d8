/*
 * Joins the routes for connecting an account, for importing and for the stored tweets into one
 * router. A single Twitter auth service is made here and handed on, so connecting and importing go
 * through the same object.
 */
import { Router } from 'express';
import type { RouteContext } from '../../server/route-context.js';
import { createTwitterAuth } from '../../utils/feeds/twitter-auth/twitter-auth.js';
import { createConnectionRoutes } from './connection.js';
import { createTwitterImportRunRoutes } from './imports.js';
import { createTweetRoutes } from './tweets.js';

/**
 * Lists just the parts of the route context that the three groups need together.
 */
type TwitterImportContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'decryptLocal'
  | 'encryptLocal'
  | 'getPort'
  | 'getProfileDir'
  | 'jobHelpers'
  | 'memoryManager'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'usageLog'
>;

/** Connects the user's account on X and brings what they have written there into memory. */
export function createTwitterImportRoutes(context: TwitterImportContext) {
  const services = { ...context, twitterAuth: createTwitterAuth(context) };
  return Router().use(
    createConnectionRoutes(services),
    createTwitterImportRunRoutes(services),
    createTweetRoutes(services),
  );
}
