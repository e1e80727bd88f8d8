import { useEffect, useState } from 'react';

/** How long something has lasted, in milliseconds; 0 while nothing does. */
export function useElapsed(since: string | undefined, everyMs = 1000): number {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    if (!since) return;
    setNowMs(Date.now());
    const timer = setInterval(() => setNowMs(Date.now()), everyMs);
    return () => clearInterval(timer);
  }, [since, everyMs]);
  return since ? Math.max(0, nowMs - Date.parse(since)) : 0;
}
