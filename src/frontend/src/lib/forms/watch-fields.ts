import { tellLeftOut } from './tell-left-out.js';

/** What holds for every field of a page, so that none has to see to it. */
export function watchFields(): void {
  window.addEventListener('keydown', leaveToComposition, true);
  document.addEventListener('focusin', refuseSuggestions);
  document.addEventListener('beforeinput', tellWhatDoesNotFit);
}

function isField(target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}

/**
 * While a word of Chinese, Japanese or Korean is being composed, all keys belong to it: Enter takes it, and Escape gives it
 * up. No field, dialog or screen hears of them, so none can take a half-written word, or throw it away.
 */
function leaveToComposition(event: KeyboardEvent): void {
  const { target, isComposing, keyCode } = event;
  // Some browsers end the composition before they tell of its last key, and mark that with the code 229. Editors of whole
  // documents know it themselves.
  if (isComposing || (isField(target) && keyCode === 229)) event.stopImmediatePropagation();
}

/**
 * The browser would keep what is typed in any field, and offer it to the next person at this computer. A field may ask for
 * something else by an `autoComplete` of its own.
 */
function refuseSuggestions({ target }: FocusEvent): void {
  if (isField(target) && !target.hasAttribute('autocomplete')) target.autocomplete = 'off';
}

/** A field with a `maxLength` takes of a longer text only what fits, and browsers say nothing of the rest. */
function tellWhatDoesNotFit({ target, data }: InputEvent): void {
  if (!isField(target) || !data || target.maxLength < 0) return;
  const replaced = (target.selectionEnd ?? 0) - (target.selectionStart ?? 0);
  const room = Math.max(0, target.maxLength - target.value.length + replaced);
  const leftOut = data.slice(room);
  // Whoever types sees that nothing comes any more, and only wonders why.
  const count = data.length > 1 ? leftOut.length : 0;
  if (leftOut) tellLeftOut(`${target.maxLength.toLocaleString()} characters`, count, leftOut);
}
