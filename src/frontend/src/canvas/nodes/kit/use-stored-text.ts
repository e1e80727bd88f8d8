import { useState } from 'react';

/**
 * A text field over a field of the node. What is typed is stored at once and shown without waiting for the graph, which
 * would throw the caret to the end; what others write into the node replaces it.
 */
export function useStoredText(
  stored: string,
  store: (text: string) => void,
): [string, (text: string) => void] {
  const [text, setText] = useState(stored);
  const [shownStored, setShownStored] = useState(stored);
  if (stored !== shownStored) {
    setShownStored(stored);
    setText(stored);
  }
  return [
    text,
    (next) => {
      setText(next);
      store(next);
    },
  ];
}
