import { useSyncExternalStore } from 'react';
import { formatRelativeTime } from '../format-relative-time.js';

const STEP_MS = 30_000;

type RelativeTimeProps = {
  time: string | number | null | undefined;
  /** How the time is told; "5m ago" without. */
  format?: (time: string) => string;
};

/** How long ago something was, which stays true while it is shown. The pointer brings up the exact time. */
export function RelativeTime({ time, format = formatRelativeTime }: RelativeTimeProps) {
  useSyncExternalStore(everyStep, () => Math.floor(Date.now() / STEP_MS));
  const date = new Date(time ?? Number.NaN);
  if (!time || Number.isNaN(date.getTime())) return format('');
  const iso = date.toISOString();
  return (
    <time dateTime={iso} title={date.toLocaleString()}>
      {format(iso)}
    </time>
  );
}

function everyStep(onStep: () => void): () => void {
  const timer = setInterval(onStep, STEP_MS);
  return () => clearInterval(timer);
}
