/** Puts the focus from a control in a row on its list, as the control may vanish with the row. */
export function focusListOf(control: HTMLElement): void {
  control.closest<HTMLElement>('[data-rows]')?.focus({ preventScroll: true });
}
