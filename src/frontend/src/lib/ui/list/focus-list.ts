/**
 * Where the focus goes from a control that may vanish with its row: the list, if it has a cursor that shows the row. In a plain
 * one it is the row itself, from where the Tab key goes on.
 */
export function findListOf(control: HTMLElement): HTMLElement | null {
  return control.closest<HTMLElement>('ul[data-rows] > *, [data-rows]');
}

export function focusListOf(control: HTMLElement): void {
  focusPart(findListOf(control));
}

/** Gives the focus to a part of the page that has none of its own, such as a row. */
export function focusPart(part: HTMLElement | null | undefined): void {
  if (!part) return;
  if (part.tabIndex < 0 && !part.hasAttribute('tabindex')) {
    part.tabIndex = -1;
    part.addEventListener('blur', () => part.removeAttribute('tabindex'), { once: true });
  }
  part.focus({ preventScroll: true });
}
