import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';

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
  return fetch(`${origin}${path}`, { signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS), ...init });
}

export async function readXAnswer(response: Response, describe: DescribeFailure): Promise<JsonRecord> {
  const body = await response.text();
  if (!response.ok) throw new XApiError(describe(response.status, body), response.status, body);
  const answer: unknown = JSON.parse(body);
  if (!isRecord(answer)) throw new Error('X gave an answer of an unknown form');
  return answer;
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
