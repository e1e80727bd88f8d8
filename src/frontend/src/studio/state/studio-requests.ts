import { ApiError, getJson } from '../../lib/api.js';

export const PIECES = '/api/content/pieces';

/** Browsers send no more than this after a window has closed. */
const LONGEST_LAST_BODY = 60_000;

type StudioRequest = {
  /** Names the step in failures that the server does not explain, as in "Refine failed (HTTP 500)". */
  step: string;
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  body?: unknown;
};

export async function askStudio<T>(path: string, { step, method = 'POST', body }: StudioRequest): Promise<T> {
  const text = method === 'GET' ? undefined : JSON.stringify(body ?? {});
  try {
    return await getJson<T>(path, {
      method,
      headers: { 'Content-Type': 'application/json' },
      body: text,
      keepalive: text !== undefined && new TextEncoder().encode(text).length < LONGEST_LAST_BODY,
    });
  } catch (error) {
    if (error instanceof ApiError && !error.isExplained) {
      throw new Error(`${step} failed (HTTP ${error.status})`, { cause: error });
    }
    throw error;
  }
}
