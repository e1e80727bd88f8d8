import { getJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';

export const PIECES = '/api/content/pieces';

/** Of what is saved while the window closes, browsers send only about this much. */
const LONGEST_LAST_BODY = 60_000;

/** Answers then list the versions of a piece without their texts. */
const LISTED = { Prefer: 'return=minimal' };

export type WritingRequest = {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Files go as a form. */
  body?: unknown;
};

/** What the server calls the work of a route on a piece, which every window can follow. */
export function nameStep(path: string, pieceId?: string): string {
  return ['content', path, pieceId].filter(Boolean).join('/');
}

/** `failure` is said where the server does not explain itself, as in "Refine failed (HTTP 500)". */
export function askWriting<T>(
  path: string,
  { failure, ...request }: WritingRequest & { failure: string },
): Promise<T> {
  return sendWriting<T>(path, request).catch(failWith({ otherwise: `${failure} (HTTP {status})` }));
}

export function sendWriting<T>(path: string, { method = 'POST', body }: WritingRequest): Promise<T> {
  return getJson<T>(path, method === 'GET' ? { headers: LISTED } : { method, ...makeBody(method, body) });
}

function makeBody(method: string, body: unknown): RequestInit {
  if (body instanceof FormData) return { headers: LISTED, body };
  const text = JSON.stringify(body ?? {});
  return {
    headers: { ...LISTED, 'Content-Type': 'application/json' },
    body: text,
    keepalive: method === 'PATCH' && new TextEncoder().encode(text).length < LONGEST_LAST_BODY,
  };
}
