import type { NodeData } from '../graph/graph-records.js';

/**
 * Stands behind the beginning of an answer that has no end. Otherwise the user, and models that are told of it, would take
 * it for the whole, which may say the opposite.
 */
export const STOPPED_NOTE = '\n\n[The user stopped this answer before its end.]';
export const BROKEN_NOTE = '\n\n[This answer broke off before its end.]';

/** What stands behind the answer of a node; nothing behind a whole one. */
export function noteMissingEnd({ streamStatus, isWhole, canceled, error }: NodeData): string {
  if (isWhole) return '';
  if (streamStatus === 'canceled' || canceled) return STOPPED_NOTE;
  return streamStatus === 'error' || error ? BROKEN_NOTE : '';
}
