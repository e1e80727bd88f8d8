import type { KeyboardEvent } from 'react';

/** Listens to the keys of a whole form: Ctrl+Enter sends it off from any field, also where Enter begins a new line. */
export function submitByKey(event: KeyboardEvent<HTMLFormElement>): void {
  const { key, ctrlKey, metaKey, currentTarget } = event;
  if (key !== 'Enter' || !(ctrlKey || metaKey)) return;
  event.preventDefault();
  currentTarget.requestSubmit();
}
