import { useEffect, useState } from 'react';

/**
 * True once something has lasted for a moment. Most of it is over before a sign could be seen, and what covers a text takes
 * the keys of whoever is typing.
 */
export function useLasting(isTrue: boolean, momentMs = 300): boolean {
  const [isLasting, setIsLasting] = useState(false);
  useEffect(() => {
    if (!isTrue) return;
    const timer = setTimeout(() => setIsLasting(true), momentMs);
    return () => {
      clearTimeout(timer);
      setIsLasting(false);
    };
  }, [isTrue, momentMs]);
  return isLasting;
}
