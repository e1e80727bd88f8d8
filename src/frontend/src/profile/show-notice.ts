import { dismissToast, showToast, useToasts } from '../lib/toast.js';

const FAILURE_SHOWN_MS = 5000;

let shown: string | undefined;

/** Tells how something ended, in place of what was told before. */
export function showNotice(message: string, durationMs = 3000): void {
  if (shown) dismissToast(shown);
  showToast(message, durationMs, /[Ff]ailed|Error/.test(message) ? 'error' : 'success');
  shown = useToasts.getState().at(-1)?.id;
}

/** For `useAttempts`. */
export function tellInNotice(failure: string | null): void {
  if (failure) showNotice(failure, FAILURE_SHOWN_MS);
}
