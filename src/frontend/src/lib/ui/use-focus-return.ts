import { type FocusEvent, type RefObject, useRef } from 'react';

/** For a field that stands in a list for a moment: gives the keyboard back to the list when it goes. */
export function useFocusReturn(list?: RefObject<HTMLElement | null>) {
  const field = useRef<HTMLElement>(null);
  const around = useRef<HTMLElement>(null);
  return {
    noteFocus({ target }: FocusEvent<HTMLElement>): void {
      field.current = target;
      around.current = target.closest<HTMLElement>('[data-rows]');
    },
    returnFocus(): void {
      const active = document.activeElement;
      if (active === field.current || active === document.body) (list ?? around).current?.focus();
    },
  };
}
