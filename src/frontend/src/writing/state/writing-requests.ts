import { ApiError, getJson } from '../../lib/api.js';

export const PIECES = '/api/content/pieces';

/** Of what is saved while the window closes, browsers send only about this much. */
const LONGEST_LAST_BODY = 60_000;

type WritingRequest = {
  /** Said where the server does not explain itself, as in "Refine failed (HTTP 500)". */
  failure: string;
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** Files go as a form. */
  body?: unknown;
};

export async function askWriting<T>(
  path: string,
  { failure, method = 'POST', body }: WritingRequest,
): Promise<T> {
  try {
    return await getJson<T>(path, { method, ...(method !== 'GET' && makeBody(method, body)) });
  } catch (error) {
    if (error instanceof ApiError && !error.answer.error) {
      throw new Error(`${failure} (HTTP ${error.status})`, { cause: error });
    }
    throw error;
  }
}

function makeBody(method: string, body: unknown): RequestInit {
  if (body instanceof FormData) return { body };
  const text = JSON.stringify(body ?? {});
  return {
    headers: { 'Content-Type': 'application/json' },
    body: text,
    keepalive: method === 'PATCH' && new TextEncoder().encode(text).length < LONGEST_LAST_BODY,
  };
}
