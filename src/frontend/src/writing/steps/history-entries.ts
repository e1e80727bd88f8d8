/*
 * Gives what going back to a history entry needs: the draft to restore, a readable time and the
 * question for the user. The `isLegacy` that findRollback returns must reach describeRollback,
 * since it decides whether the question speaks of the state before the refine or of its output.
 */
import { formatMoment } from '#lib/words/format-times.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';

/** The draft to which an entry leads back, and whether that is, for entries of old versions, what its revision gave. */
export function findRollback(entry: RefinerHistoryEntry | undefined) {
  const { inputDraft, result } = entry ?? {};
  // The draft from before the refine wins. An empty one counts as missing, and without a revision
  // either the answer is null.
  if (inputDraft) return { draft: inputDraft, isLegacy: false };
  return result?.revisedDraft ? { draft: result.revisedDraft, isLegacy: true } : null;
}

export function formatEntryTime({ ranAt }: Pick<RefinerHistoryEntry, 'ranAt'>): string | null {
  return Number.isNaN(Date.parse(ranAt)) ? null : formatMoment(ranAt);
}

/** What the user is asked before going back. */
export function describeRollback(entry: RefinerHistoryEntry, position: number, isLegacy: boolean): string {
  const time = formatEntryTime(entry) ?? `entry #${position + 1}`;
  const later = `${position} later refine${position === 1 ? '' : 's'}`;
  // Position 0 has nothing later, so the warning is left out; 1 gives "1 later refine", 2 "2 later
  // refines".
  const past = position
    ? ` This rolls back PAST ${later} — their changes won't be in the draft anymore, though their entries stay in the history.`
    : '';
  return isLegacy
    ? `Restore the revision from ${time}? (Legacy entry — restores to that revision's OUTPUT, not its pre-refine state, because this entry was created before the inputDraft field existed.)${past} If you want to keep the current draft, copy it elsewhere first.`
    : `Roll back to the draft state captured before the refine at ${time}?${past} The history isn't modified — entries remain so you can roll forward later by clicking a different entry.`;
}
