import { offerUndo } from '#lib/window/offer-undo.js';
import { dismissToast, showToast, useToasts } from '#lib/window/toast.js';

const FAILURE_SHOWN_MS = 5000;

let shown: string | undefined;

/** Tells how something ended, in place of what was told before. */
export function showNotice(message: string, durationMs = 3000): void {
  const type = /[Ff]ailed|Error/.test(message) ? 'error' : 'success';
  replaceNotice(() => showToast(message, durationMs, type));
}

/** Tells the same way what is done, where it can be undone. */
export function offerTakeBack(message: string, takeBack: () => unknown): void {
  replaceNotice(() => offerUndo(message, takeBack, { label: 'Take back', type: 'success' }));
}

function replaceNotice(show: () => void): void {
  if (shown) dismissToast(shown);
  show();
  shown = useToasts.getState().at(-1)?.id;
}

/** Tells that a suggestion stands in a field now, and brings back what it has replaced, if anything. */
export function tellSuggested<Value extends string | unknown[]>(
  replaced: Value,
  putBack: (value: Value) => void,
): void {
  const message = 'Field suggestion applied.';
  if (replaced.length > 0) offerTakeBack(message, () => putBack(replaced));
  else showNotice(message);
}

/** Tells of a failure in a notice. Made for `useAttempts`. */
export function tellInNotice(failure: string | null): void {
  if (failure) showNotice(failure, FAILURE_SHOWN_MS);
}
