import { foldDigits } from '../words/read-digits.js';

/** The browser's number fields swallow the digits of Arabic, Persian and Indian keyboards without a word. */
export function takeAllDigits(): void {
  document.addEventListener('beforeinput', (event) => {
    const { target, data, isComposing } = event;
    if (!(target instanceof HTMLInputElement) || target.type !== 'number' || !data || isComposing) return;
    const digits = foldDigits(data);
    if (digits === data) return;
    event.preventDefault();
    document.execCommand('insertText', false, digits);
  });
}
