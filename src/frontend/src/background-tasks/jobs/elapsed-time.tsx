import { useEffect, useState } from 'react';
import { formatDuration } from './job-times.js';

type ElapsedTimeProps = {
  since: string;
  /** Null where the end is not known. */
  until: string | 'now' | null;
};

/** How long a job has been running, second by second, or how long it took. */
export function ElapsedTime({ since, until }: ElapsedTimeProps) {
  const isRunning = until === 'now';
  const [, setTick] = useState(0);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setTick((tick) => tick + 1), 1000);
    return () => clearInterval(timer);
  }, [isRunning]);

  if (!until || !since) return null;
  const sinceMs = Date.now() - Date.parse(since);
  if (isRunning && sinceMs < 1000) return 'just started';
  return isRunning
    ? `started ${formatDuration(sinceMs)} ago`
    : `took ${formatDuration(Date.parse(until) - Date.parse(since))}`;
}
