import { type FocusEvent, type RefObject, useRef } from 'react';

/** Gives the keyboard back to the list when a field goes that stood in it for a moment. */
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
