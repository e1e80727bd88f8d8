/*
 * Wraps a base fetch so that a request and every redirect it takes stay within the fixed model
 * repository and its download hosts. The first address is checked before anything is sent;
 * redirects are then followed by hand, each target checked and each request under a deadline of
 * its own. The final response goes back with a body that counts its bytes while the caller reads
 * it. Those counts feed the limits and the progress, and all requests made through one returned
 * function share the total.
 */
import { boundedInteger } from './bounded-integer.js';
import { createResponseDeadline, type ResponseDeadline, wrapBoundedResponse } from './bounded-response.js';
import {
  CONTENT_DELIVERY_DOMAIN,
  FIXED_CACHE_PREFIX,
  FIXED_REMOTE_ORIGIN,
  FIXED_REMOTE_PREFIX,
  FIXED_REPOSITORY_PREFIX,
  LARGE_FILE_HOSTS,
  MAX_MODEL_AGGREGATE_BYTES,
  MAX_MODEL_RESPONSE_BYTES,
  MODEL_RESPONSE_TIMEOUT_MS,
} from './embedding-model.js';

export type ModelFetch = (input: string | URL | Request, options?: RequestInit) => Promise<Response>;

export type ModelFetchLimits = {
  maxResponseBytes?: number;
  /** For the bodies of all responses together. */
  maxAggregateBytes?: number;
  responseTimeoutMs?: number;
};

const REDIRECT_STATUSES = new Set([301, 302, 303, 307, 308]);
/**
 * Five redirects after the first request make six requests at most.
 */
const MAX_REDIRECTS = 5;
const UNREACHABLE =
  'The model that finds memories by their meaning could not be downloaded: its server cannot be reached. ' +
  'Check your internet connection. Kestrelbay tries again by itself, and finds memories by their words until then.';
/** The progress is told from this size on: smaller files come too quickly to be worth a word. */
const MIN_TOLD_BYTES = 1024 * 1024;

/** A fetch that reaches only the files of the fixed model at its pinned revision, within limits. */
export function createRestrictedModelFetch(
  baseFetch: ModelFetch | undefined,
  limits: ModelFetchLimits = {},
  onProgress?: (percent: number) => void,
): ModelFetch {
  const maxResponseBytes = boundedInteger(
    limits.maxResponseBytes,
    MAX_MODEL_RESPONSE_BYTES,
    'model response byte limit',
  );
  const maxAggregateBytes = boundedInteger(
    limits.maxAggregateBytes,
    MAX_MODEL_AGGREGATE_BYTES,
    'model aggregate byte limit',
    { isZeroAllowed: true },
  );
  const timeoutMs = boundedInteger(
    limits.responseTimeoutMs,
    MODEL_RESPONSE_TIMEOUT_MS,
    'model response timeout',
  );
  // These live as long as the returned function and are not reset between requests: the limit and
  // the percentage are for the whole download, not for one file.
  let aggregateBytes = 0;
  let expectedBytes = 0;
  let toldPercent = 0;

  return async (input, options = {}) => {
    // Checked on use, so that creating the fetch works even where there is none.
    if (typeof baseFetch !== 'function') {
      throw new Error('fetch is unavailable for the fixed MiniLM acquisition');
    }
    const request = input instanceof Request ? input : undefined;
    const method = (options.method ?? request?.method ?? 'GET').toUpperCase();
    // A copy: the deletions after a redirect leave the caller's own headers as they were.
    const headers = new Headers(options.headers ?? request?.headers);
    let url = checkFirstRequest(request?.url ?? String(input), method);

    for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
      const deadline = createResponseDeadline(url.href, timeoutMs, options.signal ?? request?.signal);
      try {
        // What follows `options` overrides it. With `manual`, a redirect comes back as a response
        // instead of being followed unchecked, and the deadline's signal takes the place of the
        // caller's, which the deadline was given.
        const response = await deadline.race(
          baseFetch(url.href, { ...options, method, headers, redirect: 'manual', signal: deadline.signal }),
        );
        if (typeof response?.status !== 'number') {
          throw new Error('Embedding acquisition received an invalid response');
        }
        // The deadline is not ended here: it goes along with the response, since the body is still
        // to be read.
        if (!REDIRECT_STATUSES.has(response.status)) return limitBody(response, method, deadline);
        deadline.end();
        // Nobody reads the body of a redirect, so it is given up before the next request.
        await response.body?.cancel();
        url = redirectTarget(response, url);
      } catch (error) {
        deadline.end();
        // Any request that reaches no server ends in a `TypeError`, whose words would tell the user nothing.
        throw error instanceof TypeError ? new Error(UNREACHABLE, { cause: error }) : error;
      }
      // Every redirect drops them for good, even one that stays on the same origin.
      headers.delete('authorization');
      headers.delete('cookie');
    }
    throw new Error('Embedding acquisition exceeded the redirect limit');
  };

  function limitBody(response: Response, method: string, deadline: ResponseDeadline): Response {
    if (method === 'HEAD' || !response.body) {
      deadline.end();
      return response;
    }
    const tooLarge = new Error(`Embedding model response exceeds ${maxResponseBytes} bytes`);
    // Without the header this is 0, which passes the check and adds nothing to what is expected;
    // the count of the bytes that really arrive still applies.
    const declaredBytes = Number(response.headers.get('content-length'));
    if (declaredBytes > maxResponseBytes) {
      // A failure to cancel is swallowed, so that the caller hears of the size.
      response.body.cancel().catch(() => {});
      throw tooLarge;
    }
    expectedBytes += declaredBytes;
    let responseBytes = 0;
    return wrapBoundedResponse(response, deadline, (byteCount) => {
      responseBytes += byteCount;
      if (responseBytes > maxResponseBytes) throw tooLarge;
      aggregateBytes += byteCount;
      if (aggregateBytes > maxAggregateBytes) {
        throw new Error(`Embedding model aggregate exceeds ${maxAggregateBytes} bytes`);
      }
      tellProgress();
    });
  }

  // Each further response raises what is expected, so the percentage can fall: after 4 of 4 MB,
  // another declared 4 MB makes it 50. Only a percentage above the last one told is passed on.
  function tellProgress() {
    if (expectedBytes < MIN_TOLD_BYTES) return;
    const percent = Math.min(100, Math.floor((100 * aggregateBytes) / expectedBytes));
    if (percent <= toldPercent) return;
    toldPercent = percent;
    onProgress?.(percent);
  }
}

function checkFirstRequest(address: string, method: string): URL {
  if (!URL.canParse(address)) throw new Error('Embedding acquisition rejected a non-URL request');
  const url = new URL(address);
  // Compared after parsing, which has already resolved any `..` in the path.
  if (url.origin !== FIXED_REMOTE_ORIGIN || !url.pathname.startsWith(FIXED_REPOSITORY_PREFIX)) {
    throw new Error('Embedding acquisition is restricted to the fixed MiniLM repository');
  }
  if (!url.pathname.startsWith(FIXED_REMOTE_PREFIX)) {
    throw new Error('Embedding acquisition requires the pinned immutable revision');
  }
  if (method !== 'GET' && method !== 'HEAD') {
    throw new Error('Embedding acquisition permits only GET or HEAD requests');
  }
  return url;
}

function redirectTarget(response: Response, from: URL): URL {
  const location = response.headers.get('location');
  if (!location) throw new Error('Embedding acquisition received a redirect without a location');
  // A relative location counts from the address that sent it, not from the first one.
  const target = new URL(location, from);
  if (!isAllowedRedirectUrl(target)) {
    throw new Error(`Embedding acquisition rejected redirect host/path: ${target.origin}`);
  }
  return target;
}

/**
 * On the fixed origin the path must match too; on the download hosts only the host counts. The dot
 * before the domain keeps out hosts whose names merely end in the same letters.
 */
function isAllowedRedirectUrl({ protocol, origin, host, pathname }: URL): boolean {
  if (protocol !== 'https:') return false;
  if (origin === FIXED_REMOTE_ORIGIN) {
    return pathname.startsWith(FIXED_REMOTE_PREFIX) || pathname.startsWith(FIXED_CACHE_PREFIX);
  }
  return LARGE_FILE_HOSTS.includes(host) || host.endsWith(`.${CONTENT_DELIVERY_DOMAIN}`);
}
