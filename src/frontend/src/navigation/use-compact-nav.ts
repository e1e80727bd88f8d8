import { useEffect, useState } from 'react';
import { readTextScale } from '#lib/window/text-scale.js';

/** In pixels, with text of the usual size. */
const COMPACT_NAV_WIDTH = 1100;

/** True while the window is too narrow for the bar's labels. */
export function useCompactNav(): boolean {
  const [isCompact, setIsCompact] = useState(isNarrow);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const measure = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setIsCompact(isNarrow()), 100);
    };
    window.addEventListener('resize', measure);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('resize', measure);
    };
  }, []);
  return isCompact;
}

function isNarrow(): boolean {
  return window.innerWidth < COMPACT_NAV_WIDTH * readTextScale();
}
