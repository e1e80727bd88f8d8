import { shortenText } from '#shared/texts/cut-text.js';
import { attempt } from '../server/use-attempts.js';
import { showToast, TAKE_BACK_MS } from './toast.js';

/** After a text was deleted. */
export function offerTakeBack(title: string, bringBack: () => Promise<unknown>): void {
  showToast(`“${shortenText(title.trim(), 60) || 'Untitled'}” is deleted.`, TAKE_BACK_MS, undefined, {
    label: 'Take back',
    onClick: () => void attempt('It did not come back', bringBack),
  });
}
