import { shortenText } from '../../../shared/cut-text.js';
import { showToast } from './toast.js';
import { attempt } from './use-attempts.js';

/** Long enough to notice what is missing. */
const TAKE_BACK_MS = 15_000;

/** After a text was deleted. */
export function offerTakeBack(title: string, bringBack: () => Promise<unknown>): void {
  showToast(`“${shortenText(title.trim(), 60) || 'Untitled'}” is deleted.`, TAKE_BACK_MS, undefined, {
    label: 'Take back',
    onClick: () => void attempt('It did not come back', bringBack),
  });
}
