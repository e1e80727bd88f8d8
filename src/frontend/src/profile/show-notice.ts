import { dismissToast, showToast, TAKE_BACK_MS, useToasts } from '#lib/window/toast.js';

/** Long enough to read the name of a file. */
export const PLACE_SHOWN_MS = 8000;
const FAILURE_SHOWN_MS = 5000;

let shown: string | undefined;

/** Tells how something ended, in place of what was told before. With `takeBack`, that can be undone. */
export function showNotice(message: string, durationMs = 3000, takeBack?: () => void): void {
  if (shown) dismissToast(shown);
  const type = /[Ff]ailed|Error/.test(message) ? 'error' : 'success';
  showToast(message, durationMs, type, takeBack && { label: 'Take back', onClick: takeBack });
  shown = useToasts.getState().at(-1)?.id;
}

/** Tells that a suggestion stands in a field now, and brings back what it has replaced, if anything. */
export function tellSuggested<Value extends string | unknown[]>(
  replaced: Value,
  putBack: (value: Value) => void,
): void {
  const message = 'Field suggestion applied.';
  if (replaced.length > 0) showNotice(message, TAKE_BACK_MS, () => putBack(replaced));
  else showNotice(message);
}

/** For `useAttempts`. */
export function tellInNotice(failure: string | null): void {
  if (failure) showNotice(failure, FAILURE_SHOWN_MS);
}
