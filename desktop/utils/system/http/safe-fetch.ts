/*
 * Builds a function that reads a web address with GET and returns a bounded answer, judging
 * scheme, credentials and destination anew at each hop. A call parses its URL, starts the
 * deadline, ties in the caller's signal and then races the cancellation against the redirect loop.
 * The loop resolves one approved address, sends one request to it, and either returns the answer
 * or goes on to the checked redirect target. Deadline and caller feed a single inner signal, which
 * the loop and the request share.
 */
import { lookup as systemLookup } from 'node:dns';
import { request as systemHttpRequest } from 'node:http';
import { request as systemHttpsRequest } from 'node:https';
import { type Lookup, resolveDestination } from './safe-fetch/destination.js';
import { isPublicAddress } from './safe-fetch/public-address.js';
import { requestOnce, type SendRequest } from './safe-fetch/request-once.js';
import { SafeFetchError } from './safe-fetch/safe-fetch-error.js';

export { isPublicAddress, SafeFetchError };

export type SafeFetchOptions = {
  /** At most 10 MiB. */
  maxBytes?: number;
  /** For the whole call, redirects and body included; at most 2 minutes. */
  timeoutMs?: number;
  /**
   * Whole numbers are held between 0 and 10, and anything else means 5. With 0 the first redirect
   * is an error.
   */
  maxRedirects?: number;
  headers?: Record<string, string>;
  signal?: AbortSignal;
};

export type SafeFetchResult = {
  /** Where the answer came from in the end. */
  url: string;
  redirects: number;
  /** Any but a redirect; also a 404 is a result. */
  statusCode: number;
  headers: Record<string, string>;
  /** As it was received, without any decoding. */
  body: Buffer;
};

export type SafeFetch = (url: string | URL, options?: SafeFetchOptions) => Promise<SafeFetchResult>;

type Dependencies = {
  lookup?: Lookup;
  httpRequest?: SendRequest;
  httpsRequest?: SendRequest;
  setTimeoutFn?: (task: () => void, delayMs: number) => unknown;
  clearTimeoutFn?: (timer: never) => void;
};

const DEFAULT_MAX_BYTES = 1024 * 1024;
const DEFAULT_TIMEOUT_MS = 15_000;
const DEFAULT_MAX_REDIRECTS = 5;

/** Headers that speak for the user at one site and must not reach another. */
const CREDENTIAL_HEADERS = ['authorization', 'cookie', 'proxy-authorization'];

/**
 * Reads an outside address that a user, a record or a model named. It reaches the public internet only: never this
 * machine, its network or a cloud platform's inner services, not even by way of a redirect.
 */
export function createSafeFetch({
  lookup = systemLookup,
  httpRequest = systemHttpRequest,
  httpsRequest = systemHttpsRequest,
  setTimeoutFn = setTimeout,
  clearTimeoutFn = clearTimeout,
}: Dependencies = {}): SafeFetch {
  return async (input, options = {}) => {
    // Parsed before the timer starts, so a refused URL leaves nothing to clean up.
    const url = parseUrl(input);
    const cancellation = new AbortController();
    const { signal } = cancellation;
    // It outruns every other failure, and no step has to look out for it.
    const cancelled = new Promise<never>((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
    });
    const cancel = () => cancellation.abort(new SafeFetchError('ABORTED', 'Outbound request was cancelled'));
    const timer = setTimeoutFn(
      () => cancellation.abort(new SafeFetchError('DEADLINE_EXCEEDED', 'Outbound request deadline exceeded')),
      limit(options.timeoutMs, DEFAULT_TIMEOUT_MS, 120_000),
    );
    options.signal?.addEventListener('abort', cancel);
    // A signal that was aborted earlier fires no event any more, so it is asked directly. This has
    // to follow the listener on the inner signal, which `cancel` sets off at once.
    if (options.signal?.aborted) cancel();
    try {
      // The lookup takes no signal, so a name server that stays silent can only be left behind by
      // this race.
      return await Promise.race([cancelled, followRedirects(url, options, signal)]);
    } finally {
      clearTimeoutFn(timer as never);
      // A caller may use one signal for many calls, and each would otherwise leave a listener on
      // it.
      options.signal?.removeEventListener('abort', cancel);
    }
  };

  async function followRedirects(
    start: URL,
    options: SafeFetchOptions,
    signal: AbortSignal,
  ): Promise<SafeFetchResult> {
    const maxBytes = limit(options.maxBytes, DEFAULT_MAX_BYTES, 10 * 1024 * 1024);
    // `limit` would not do here, as it takes 0 for a missing value.
    const maxRedirects = Number.isInteger(options.maxRedirects)
      ? Math.min(Math.max(Number(options.maxRedirects), 0), 10)
      : DEFAULT_MAX_REDIRECTS;
    // Each request sets Host from its own URL.
    let headers = withoutHeaders(options.headers ?? {}, ['host']);
    let url = start;
    for (let redirects = 0; ; redirects += 1) {
      signal.throwIfAborted();
      const destination = await resolveDestination(url, lookup);
      // An abort during the lookup is noticed here, before a connection is opened.
      signal.throwIfAborted();
      const send = url.protocol === 'https:' ? httpsRequest : httpRequest;
      const hop = await requestOnce({ url, destination, headers, maxBytes, signal, send });
      if ('body' in hop) return { url: url.href, redirects, ...hop };

      // With a limit of 5, redirects 0 to 4 may go on, and at 5 the next one is refused.
      const next = parseRedirect(hop.location, url, redirects < maxRedirects);
      // An origin includes scheme and port, so a step from http to https on one host drops the
      // credentials too. The reduced set replaces the old one for all later hops.
      if (next.origin !== url.origin) headers = withoutHeaders(headers, CREDENTIAL_HEADERS);
      url = next;
    }
  }
}

function parseUrl(input: string | URL): URL {
  const text = String(input);
  if (!URL.canParse(text)) throw new SafeFetchError('INVALID_URL', 'A valid absolute URL is required');
  const url = new URL(text);
  if (!isWebAddress(url)) {
    throw new SafeFetchError('SCHEME_FORBIDDEN', 'Only HTTP and HTTPS destinations are supported');
  }
  if (url.username || url.password) {
    throw new SafeFetchError('URL_CREDENTIALS_FORBIDDEN', 'Credentials in destination URLs are forbidden');
  }
  return url;
}

/**
 * A relative location is resolved against the hop that sent it, and the result must pass the same
 * checks as a first URL.
 */
function parseRedirect(location: string | undefined, from: URL, isAllowed: boolean): URL {
  if (!location) {
    throw new SafeFetchError('INVALID_REDIRECT', 'Redirect response did not include a destination');
  }
  if (!isAllowed) throw new SafeFetchError('TOO_MANY_REDIRECTS', 'Redirect limit exceeded');
  if (!URL.canParse(location, from.href)) {
    throw new SafeFetchError('INVALID_REDIRECT', 'Redirect destination is invalid');
  }
  const url = new URL(location, from);
  if (!isWebAddress(url)) throw new SafeFetchError('SCHEME_FORBIDDEN', 'Redirect scheme is not supported');
  if (url.username || url.password) {
    throw new SafeFetchError('URL_CREDENTIALS_FORBIDDEN', 'Credentials in redirect URLs are forbidden');
  }
  return url;
}

function isWebAddress({ protocol }: URL): boolean {
  return protocol === 'http:' || protocol === 'https:';
}

function withoutHeaders(headers: Record<string, string>, names: string[]): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !names.includes(name.toLowerCase())));
}

/**
 * Missing, NaN and 0 give the fallback, while a negative number becomes 1. A timeout of 300000 is
 * cut to 120000.
 */
function limit(value: number | undefined, fallback: number, max: number): number {
  return Math.min(Math.max(Number(value) || fallback, 1), max);
}
