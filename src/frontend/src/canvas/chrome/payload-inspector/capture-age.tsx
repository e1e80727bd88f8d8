import { useEffect, useReducer } from 'react';

/** How long ago something was captured, growing older while somebody looks. */
export function CaptureAge({ timestamp }: { timestamp: number }) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(redraw, 1000);
    return () => clearInterval(timer);
  }, []);
  return <span className="text-ink-faint text-xs">{describeAge(timestamp)}</span>;
}

function describeAge(timestamp: number): string {
  const seconds = Math.floor((Date.now() - timestamp) / 1000);
  if (seconds < 5) return 'just now';
  if (seconds < 60) return `${seconds}s ago`;
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m ago`;
  return `${Math.floor(seconds / 3600)}h ago`;
}
