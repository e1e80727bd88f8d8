import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { Request, RequestHandler } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import { isPublishedOutputPath } from '#shared/values/outside-address.js';

export const AUTH_HEADER = 'x-kestrelbay-auth';
/** By it the program asks itself for what others will read. */
export const AUDIENCE_HEADER = 'x-kestrelbay-audience';

const MAX_LOGGED_REFUSALS = 20;

/** For what browsers ask of an API. */
const DATA_DESTINATIONS: ReadonlySet<string | undefined> = new Set([
  undefined,
  '',
  'empty',
  'document',
  'iframe',
  'image',
  'audio',
  'video',
  'track',
]);

let processToken: string | undefined;

/** The secret of this launch. It never changes while the process lives and is never read back from a file. */
export function getApiToken(): string {
  processToken ??= randomBytes(32).toString('hex');
  return processToken;
}

export function tokenMatches(candidate: unknown, expected = getApiToken()): boolean {
  if (typeof candidate !== 'string' || candidate === '') return false;
  const given = Buffer.from(candidate);
  const wanted = Buffer.from(expected);
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}

/**
 * Requests that anybody on this machine may make: the health check, task output that its user published, and the way
 * back from X, where the user's own browser shows a state that only the two of them can know.
 */
function isExemptRequest({ method, path }: Pick<Request, 'method' | 'path'>): boolean {
  const lowerCasePath = path.toLowerCase();
  if (lowerCasePath === '/api/health') return true;
  if (method !== 'GET') return false;
  if (lowerCasePath === '/api/imports/twitter/oauth/callback') return true;
  return isPublishedOutputPath(path);
}

type AuthOptions = {
  isDev?: boolean;
  /** Origins that may pass without a token in development, where the interface comes from its own server. */
  devOrigins?: string[];
  debugLog: DebugLog;
  apiToken?: string;
};

export function createAuthMiddleware(options: AuthOptions): RequestHandler {
  const { isDev = false, devOrigins = [], debugLog, apiToken = getApiToken() } = options;
  let loggedRefusals = 0;

  return function apiAuthMiddleware(req, res, next) {
    const origin = req.get('origin');
    if (isApiPath(req.path) && isPartOfOwnPage(req)) {
      res.status(403).json({ error: 'The API serves no parts of pages' });
      return;
    }
    if (
      !isApiPath(req.path) ||
      isExemptRequest(req) ||
      tokenMatches(req.headers[AUTH_HEADER], apiToken) ||
      (isDev && origin !== undefined && devOrigins.includes(origin))
    ) {
      next();
      return;
    }
    if (loggedRefusals < MAX_LOGGED_REFUSALS) {
      loggedRefusals += 1;
      debugLog(`[api-auth] 401 tokenless ${req.method} ${req.path}`);
    }
    res.status(401).json({ error: 'Unauthorized — missing or invalid X-Kestrelbay-Auth token' });
  };
}

/**
 * Pages may run scripts of their own origin, and among the answers are files that others have written. A page that a task
 * has published has no origin, and may use the files beside it.
 */
function isPartOfOwnPage(req: Request): boolean {
  if (DATA_DESTINATIONS.has(req.get('sec-fetch-dest'))) return false;
  return !(isPublishedOutputPath(req.path) && req.get('sec-fetch-site') === 'cross-site');
}

/**
 * Judges every spelling under which some router could find an API route: letters in any case or percent-encoded,
 * doubled slashes. What cannot be decoded counts as an API path.
 */
function isApiPath(path: string): boolean {
  try {
    return `${decodeURIComponent(path).replaceAll(/[\\/]+/g, '/')}/`.toLowerCase().startsWith('/api/');
  } catch {
    return true;
  }
}
