import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { noteOwnChange } from './own-changes.js';

/** A request that the server answered with a failure, told in its own words where it gave any. */
export class ApiError extends Error {
  constructor(
    message: string,
    readonly status: number,
    /** All that the server said; `error` is missing where it did not explain itself. */
    readonly answer: JsonRecord = { error: message },
  ) {
    super(message);
  }
}

/** The answer of a route as JSON; rejects with what the server says went wrong. */
export async function getJson<T>(path: string, options?: RequestInit): Promise<T> {
  const response = await fetch(path, options).catch(explainSilence);
  if (!response.ok) throw await readRefusal(response);
  const body: unknown = await response.json().catch((error) => {
    // An answer may be empty, but one that broke off must not pass for an empty one.
    return error instanceof SyntaxError ? null : explainSilence(error);
  });
  // The server's own routes are the one source of these answers; their types are shared with it.
  return body as T;
}

export async function sendJson<T>(
  method: 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  body?: unknown,
): Promise<T> {
  const answer = await getJson<T>(path, {
    method,
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body ?? {}),
  });
  noteOwnChange(path, body);
  return answer;
}

/** What the user is told after a restart: the server answers only pages that were opened since it started. */
export const UNKNOWN_WINDOW = 'Kestrelbay was restarted. Open it again to go on.';

/** Why the server has refused a request. */
export async function readRefusal(response: Response): Promise<ApiError> {
  if (response.status === 401) return new ApiError(UNKNOWN_WINDOW, 401);
  return toApiError(response.status, recordOf(await response.json().catch(() => null)));
}

/** The error for a failure that did not come as the response of a request, such as that of an errand. */
export function toApiError(status: number, answer: JsonRecord): ApiError {
  if (typeof answer.error !== 'string') {
    return new ApiError(`The request failed (${status})`, status, answer);
  }
  // Some routes say in fixed words what has failed, and why beside it. A trace for developers begins with the error, and an
  // error may tell the reason already.
  const details = textOf(answer.details);
  const isTold = details.includes(answer.error) || answer.error.includes(details.replace(/\.$/, ''));
  const isReason = details !== '' && !isTold;
  const error = isReason ? `${answer.error.replace(/\.$/, '')}: ${details}` : answer.error;
  return new ApiError(error, status, { ...answer, error });
}

const STAYING_MS = 5000;

/**
 * Rejects with words for the user when the connection is lost: the browser only says "Failed to fetch" or "network
 * error".
 */
export function explainSilence(error: unknown): never {
  if (!(error instanceof TypeError)) throw error;
  const reason = isPageLeft ? 'The window was reloaded or closed' : "Kestrelbay's server does not answer";
  throw new Error(reason, { cause: error });
}

/** Whether the connection was lost, by an error that `explainSilence` has made. */
export function isSilence(error: unknown): boolean {
  return error instanceof Error && error.cause instanceof TypeError;
}

// The browser breaks off all requests of a page that it leaves. The server does answer then, and may still store what
// it was sent.
let isPageLeft = false;
globalThis.window?.addEventListener('beforeunload', () => {
  isPageLeft = true;
  // The user may have been asked whether to leave, and stay.
  setTimeout(() => {
    isPageLeft = false;
  }, STAYING_MS);
});
