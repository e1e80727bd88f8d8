import { shortenText } from '#shared/texts/cut-text.js';
import type { Failure } from '../server/explain-failure.js';
import { attempt } from '../server/use-attempts.js';
import { showToast, type ToastType, withdrawAction } from './toast.js';

/** How long the offer stands: long enough to notice what is missing. */
export const OFFERED_MS = 15_000;

type OfferOptions = {
  label?: 'Undo' | 'Take back';
  type?: ToastType;
  /** What the user is told where it cannot be undone, unless `undo` tells them itself. */
  failure?: Failure;
  durationMs?: number;
};

/** Tells what was done, with a button that undoes it. Returns what ends the offer, for when there is nothing left to undo. */
export function offerUndo(
  message: string,
  undo: () => unknown,
  {
    label = 'Undo',
    type = 'info',
    failure = 'It was not taken back',
    durationMs = OFFERED_MS,
  }: OfferOptions = {},
): () => void {
  const action = { label, isUndo: true, onClick: () => void attempt(failure, async () => undo()) };
  showToast(message, durationMs, type, action);
  return () => withdrawAction(action);
}

/** Tells that a text was deleted, with a button that brings it back. */
export function tellDeleted(title: string, bringBack: () => Promise<unknown>): void {
  offerUndo(`“${shortenText(title.trim(), 60) || 'Untitled'}” is deleted.`, bringBack, {
    label: 'Take back',
    failure: 'It did not come back',
  });
}
