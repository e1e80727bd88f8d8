/**
 * The browser would keep what is typed in any field, and offer it to the next person at this computer. A field may ask for
 * something else by an `autoComplete` of its own.
 */
export function refuseSuggestions(): void {
  document.addEventListener('focusin', ({ target }) => {
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (isField && !target.hasAttribute('autocomplete')) target.autocomplete = 'off';
  });
}
