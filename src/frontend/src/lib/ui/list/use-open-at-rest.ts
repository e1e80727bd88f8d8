import { useEffect, useRef } from 'react';
import { useLatest } from '../use-latest.js';

const REST_MS = 150;

/** While the arrow keys run through a list, opens only the row that they come to rest on. */
export function useOpenAtRest(open: (key: string) => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The list, and `open` with it, may have changed by the time the keys rest.
  const latest = useLatest(open);
  useEffect(() => () => clearTimeout(timer.current), []);

  const stop = () => clearTimeout(timer.current);
  const start = (key: string) => {
    stop();
    timer.current = setTimeout(() => latest.current(key), REST_MS);
  };
  return { start, stop };
}
