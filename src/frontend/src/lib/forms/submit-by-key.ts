import type { KeyboardEvent } from 'react';

/** For a whole form: Ctrl+Enter sends it off from any of its fields, also from those in which Enter begins a new line. */
export function submitByKey(event: KeyboardEvent<HTMLFormElement>): void {
  const { key, ctrlKey, metaKey, nativeEvent, currentTarget } = event;
  if (key !== 'Enter' || !(ctrlKey || metaKey) || nativeEvent.isComposing) return;
  event.preventDefault();
  currentTarget.requestSubmit();
}
