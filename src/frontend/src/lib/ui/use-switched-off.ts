import { type FocusEvent, type MouseEvent, useState } from 'react';

/**
 * For what may be switched off while somebody uses it, as a button that has started something. Browsers take the focus
 * from what is `disabled`, and whoever works by keyboard starts at the top of the page again. So it is only told to be off,
 * and takes no press, until the focus has moved on.
 */
export function useSwitchedOff(isOff = false) {
  const [isFocused, setIsFocused] = useState(false);
  return {
    disabled: isOff && !isFocused,
    'aria-disabled': isOff || undefined,
    onFocusCapture: () => setIsFocused(true),
    // A window that goes to the background keeps its focus for later.
    onBlurCapture: ({ currentTarget }: FocusEvent) => setIsFocused(document.activeElement === currentTarget),
    onClickCapture(event: MouseEvent): void {
      if (!isOff) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
