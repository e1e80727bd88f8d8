import { useEffect, useRef } from 'react';
import { endGrowingText, showGrowingText, useGrowingText } from '../markdown/growing-texts.js';
import { useTopic } from '../window/window-topics.js';

/** What a model has written for an errand so far. Empty before and after: the errand's result has the whole text. */
export function useErrandWords(errand: string): string {
  const id = `errand-words/${errand}` as const;
  const words = useRef('');
  useTopic(id, {
    onEvent({ start, text }) {
      words.current = words.current.slice(0, start) + text;
      showGrowingText(id, words.current);
    },
  });
  useEffect(() => () => endGrowingText(id), [id]);
  return useGrowingText(id, '');
}
