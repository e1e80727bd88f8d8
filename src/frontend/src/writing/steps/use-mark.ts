import { useEffect, useRef, useState } from 'react';

/** Says for a moment what was done, as in "Applied ✓". */
export function useMark() {
  const [mark, setMark] = useState<string | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const showMark = (name: string, durationMs: number) => {
    clearTimeout(timer.current);
    setMark(name);
    timer.current = setTimeout(() => setMark(null), durationMs);
  };
  return { mark, showMark };
}
