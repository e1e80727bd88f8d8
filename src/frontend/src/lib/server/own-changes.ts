import { listOf, recordOf } from '#shared/values/unknown-values.js';

/** How long the answers to a change may take to reach the screen. */
const RECENT_MS = 5000;

/** When this window has last changed something, by the parts of its address and the ids that were sent there. */
const changedAt = new Map<string, number>();

export function noteOwnChange(path: string, body?: unknown): void {
  const { id, ids } = recordOf(body);
  const sent = [id, ...listOf(ids)].filter((each) => typeof each === 'string').map(encodeURIComponent);
  for (const part of [...path.split(/[/?]/), ...sent]) changedAt.set(part, performance.now());
}

/** Whether the user has just changed or deleted this here, so that nobody needs to tell them. */
export function isChangedHere(id: string): boolean {
  return performance.now() - (changedAt.get(encodeURIComponent(id)) ?? Number.NEGATIVE_INFINITY) < RECENT_MS;
}
