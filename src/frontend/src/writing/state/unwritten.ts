import type { PieceSummary } from '#shared/writing/writing-requests.js';

/** The server notes both times one after the other. */
const MAKING_MS = 1000;

/** Nothing of a text is there. It may have settings. */
export function isUnwritten(piece: PieceSummary): boolean {
  const { title, beginning, wordCount, sourceCount, refinerPassCount } = piece;
  return !(title + beginning).trim() && wordCount + sourceCount + refinerPassCount === 0;
}

/** Left as it was made, by somebody who only looked. The next new one is this one. */
export function isUntouched(piece: PieceSummary): boolean {
  const workedOnMs = Date.parse(piece.updatedAt) - Date.parse(piece.createdAt);
  return Math.abs(workedOnMs) < MAKING_MS && isUnwritten(piece);
}
