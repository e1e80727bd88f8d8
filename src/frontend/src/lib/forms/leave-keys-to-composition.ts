/**
 * While a word of Chinese, Japanese or Korean is being composed, all keys belong to it: Enter takes it, and Escape gives it
 * up. No field, dialog or screen hears of them, so none can take a half-written word, or throw it away.
 */
export function leaveKeysToComposition(): void {
  window.addEventListener('keydown', leaveToComposition, true);
}

function leaveToComposition(event: KeyboardEvent): void {
  const { target, isComposing, keyCode } = event;
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  // Some browsers end the composition before they tell of its last key, and mark that with the code 229. Editors of whole
  // documents know it themselves.
  if (isComposing || (isField && keyCode === 229)) event.stopImmediatePropagation();
}
