import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { createRecentValues } from '../window/recent-values.js';

/** How long the answers to a change may take to reach the screen. */
const RECENT_MS = 5000;

/** What this window has just changed: the parts of its address and the ids that were sent there. */
const changed = createRecentValues<true>(RECENT_MS);

export function noteOwnChange(path: string, body?: unknown): void {
  const { id, ids } = recordOf(body);
  const sent = [id, ...listOf(ids)].filter((each) => typeof each === 'string').map(encodeURIComponent);
  for (const part of [...path.split(/[/?]/), ...sent]) changed.note(part, true);
}

/** Whether the user has just changed or deleted this here, so that nobody needs to tell them. */
export function isChangedHere(id: string): boolean {
  return changed.read(encodeURIComponent(id)) !== null;
}
