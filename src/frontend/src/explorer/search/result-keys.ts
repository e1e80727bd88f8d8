import type { FocusEvent, KeyboardEvent } from 'react';

/** The id of the list of results, by which the search field leads there. */
export const RESULT_LIST = 'explorer-results';

/** Up and down lead from one result to the next, and from the first back to the search field. */
export const RESULT_KEYS = {
  onFocus: ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    if (target === currentTarget) listButtons(currentTarget)[0]?.focus();
  },
  onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    event.preventDefault();
    const buttons = listButtons(event.currentTarget);
    const place = buttons.findIndex((button) => button.parentElement?.contains(event.target as Node));
    const next = place + (event.key === 'ArrowDown' ? 1 : -1);
    if (next < 0) document.querySelector<HTMLElement>(`input[data-results="${RESULT_LIST}"]`)?.focus();
    else buttons[next]?.focus();
  },
};

/** The buttons of a list that open a result. Some results have more buttons in them. */
const listButtons = (list: HTMLElement) => [
  ...list.querySelectorAll<HTMLButtonElement>(':scope > li > button'),
];
