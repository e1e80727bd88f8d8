import { shortenText } from '#shared/texts/cut-text.js';
import { showToast, useToasts } from '../window/toast.js';

/** Long enough to look for the place where the text ends now. */
const SHOWN_MS = 20_000;

const QUOTED_LENGTH = 60;

/** Says how much did not fit where the user has put it. They still have it where they took it from. */
export function tellLeftOut(limit: string, count: number, leftOut: string): void {
  const room = `There is room for ${limit} here.`;
  const quoted = shortenText(leftOut.trim(), QUOTED_LENGTH);
  const message = count > 0 ? `${room} Left out: ${count.toLocaleString()}, from “${quoted}” on` : room;
  if (useToasts.getState().some((toast) => toast.message === message)) return;
  showToast(message, SHOWN_MS, 'warning');
}
