import type { JsonRecord } from '../values/unknown-values.js';

/** What the user has asked for once and the server does, wherever they look meanwhile. */
export type ErrandState = {
  status: 'running' | 'stopping' | 'done' | 'failed';
  startedAt: string;
  /** What it tells of itself while it runs. */
  progress: unknown;
  result: unknown;
  failure: ErrandFailure | null;
  /** A window has told the user how it ended. */
  isSeen: boolean;
};

export function isUnderWay({ status }: Pick<ErrandState, 'status'>): boolean {
  return status === 'running' || status === 'stopping';
}

/** The answer that a request would have had. */
type ErrandFailure = { status: number; body: JsonRecord };

/** `GET /api/errands/<name>`. Null for one that was never begun, or was stopped. */
export type ErrandAnswer = { state: ErrandState | null };

/** What a request answers that does not wait for the end: its header `Prefer` says `respond-async`. */
export type StartedErrand = { errand: string };

/** The next part of the text that a model writes for an errand. It takes the place of all that stands behind `start`. */
export type ErrandWords = { start: number; text: string };

export const CLOSED = 'Kestrelbay was closed before this was finished.';
/** What the user is told of an errand that ended with the application. */
export const CLOSED_EARLY = `${CLOSED} Try again.`;
/** The same of a text that a model was writing, where its beginning was stored. */
export const HALF_KEPT = `${CLOSED} Its beginning is kept.`;
