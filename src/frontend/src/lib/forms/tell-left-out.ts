import { shortenText } from '#shared/texts/cut-text.js';
import { showToast, useToasts } from '../window/toast.js';

/** Long enough to look for the place where the text ends now. */
const SHOWN_MS = 20_000;

const QUOTED_LENGTH = 60;

/** A field with a `maxLength` takes of a longer text only what fits, and browsers say nothing of the rest. */
export function watchFullFields(): void {
  document.addEventListener('beforeinput', ({ target, data }) => {
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (!isField || !data || target.maxLength < 0) return;
    const replaced = (target.selectionEnd ?? 0) - (target.selectionStart ?? 0);
    const room = Math.max(0, target.maxLength - target.value.length + replaced);
    const leftOut = data.slice(room);
    // Whoever types sees that nothing comes any more, and only wonders why.
    const count = data.length > 1 ? leftOut.length : 0;
    if (leftOut) tellLeftOut(`${target.maxLength.toLocaleString()} characters`, count, leftOut);
  });
}

/** Says how much did not fit where the user has put it. They still have it where they took it from. */
export function tellLeftOut(limit: string, count: number, leftOut: string): void {
  const room = `There is room for ${limit} here.`;
  const quoted = shortenText(leftOut.trim(), QUOTED_LENGTH);
  const message = count > 0 ? `${room} Left out: ${count.toLocaleString()}, from “${quoted}” on` : room;
  if (useToasts.getState().some((toast) => toast.message === message)) return;
  showToast(message, SHOWN_MS, 'warning');
}
