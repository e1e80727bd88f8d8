import { useSyncExternalStore } from 'react';
import { formatMoment, formatRelativeTime } from '../words/format-times.js';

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
    <time dateTime={iso} title={formatMoment(iso)}>
      {format(iso)}
    </time>
  );
}

const watchers = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/** One timer for all times on the screen, so that those of a long list change in one go. */
function everyStep(onStep: () => void): () => void {
  watchers.add(onStep);
  timer ??= setInterval(() => {
    for (const watcher of watchers) watcher();
  }, STEP_MS);
  return () => {
    watchers.delete(onStep);
    if (watchers.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}
