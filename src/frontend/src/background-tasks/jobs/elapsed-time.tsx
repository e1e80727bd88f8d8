import { useElapsed } from '#lib/work/use-elapsed.js';
import { formatDuration } from './job-times.js';

/** How long a job has been running, second by second. */
export function ElapsedTime({ since }: { since: string }) {
  const elapsedMs = useElapsed(since);
  if (!since) return null;
  return elapsedMs < 1000 ? 'just started' : `started ${formatDuration(elapsedMs)} ago`;
}
