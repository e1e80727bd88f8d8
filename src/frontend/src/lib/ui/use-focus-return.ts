import { type FocusEvent, type RefObject, useRef } from 'react';
import { findListOf, focusPart } from './list/focus-list.js';

/** Gives the keyboard back to the list, or the row of a plain one, when a field goes that stood in it for a moment. */
export function useFocusReturn(list?: RefObject<HTMLElement | null>) {
  const field = useRef<HTMLElement>(null);
  const around = useRef<HTMLElement>(null);
  return {
    noteFocus({ target }: FocusEvent<HTMLElement>): void {
      field.current = target;
      around.current = findListOf(target);
    },
    returnFocus(): void {
      const active = document.activeElement;
      if (active === field.current || active === document.body) focusPart((list ?? around).current);
    },
  };
}
