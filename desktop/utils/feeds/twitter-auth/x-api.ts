import { isPage } from '#shared/texts/is-page.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';

/** An answer of X that is no success. */
export class XApiError extends Error {
  constructor(
    message: string,
    readonly status: number,
    /** The whole answer. */
    readonly body: string,
  ) {
    super(message);
  }
}

type DescribeFailure = (status: number, body: string) => string;

const REQUEST_TIMEOUT_MS = 60_000;
const DEFAULT_LIFETIME_S = 7200;

/** `path` begins with the version. No request waits for ever, since others may wait for its end. */
export function requestX(path: string, init: RequestInit = {}): Promise<Response> {
  // The variable names a stand-in for tests.
  const origin = process.env.X_API_BASE_URL || 'https://api.x.com';
  const signals = [AbortSignal.timeout(REQUEST_TIMEOUT_MS), init.signal].filter((signal) => signal != null);
  return fetch(`${origin}${path}`, { ...init, signal: AbortSignal.any(signals) });
}

export async function readXAnswer(response: Response, describe: DescribeFailure): Promise<JsonRecord> {
  const text = await response.text();
  const body = !response.ok && isPage(text) ? 'X is out of order. Try again later.' : text;
  if (!response.ok) throw new XApiError(describe(response.status, body), response.status, body);
  const answer = parseAnswer(body);
  // What it cannot give at all, such as the posts of a suspended account, X refuses with a success.
  if (!answer.data && listOf(answer.errors).length > 0) {
    throw new XApiError(describe(response.status, body), response.status, body);
  }
  return answer;
}

function parseAnswer(body: string): JsonRecord {
  try {
    const answer: unknown = JSON.parse(body);
    if (isRecord(answer)) return answer;
  } catch {
    // Cut short on its way, or the page of somebody in between.
  }
  throw new Error('X gave an answer that cannot be read. Try again later.');
}

/** Asks for tokens; `form` says by what right. */
export async function requestTokens(form: Record<string, string>, describe: DescribeFailure) {
  const response = await requestX('/2/oauth2/token', { method: 'POST', body: new URLSearchParams(form) });
  const answer = await readXAnswer(response, describe);
  const accessToken = textOf(answer.access_token);
  if (!accessToken) throw new Error('X gave no access token');
  const lifetimeS = Number(answer.expires_in) || DEFAULT_LIFETIME_S;
  return {
    accessToken,
    refreshToken: textOf(answer.refresh_token) || null,
    expiresAt: Date.now() + lifetimeS * 1000,
    scope: textOf(answer.scope) || null,
  };
}
