/** As `ref` of a form that the user has just asked for: typing goes on there at once. */
export function focusFirstField(form: HTMLElement | null): void {
  form?.querySelector<HTMLInputElement>('input:not([type=radio])')?.focus();
}
