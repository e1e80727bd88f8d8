import type { JobLogEntry, JobStreamEvent } from '#shared/jobs/jobs.js';

/** A line of a job's log, or of what the screen tells of its own. */
export type JobLine = JobLogEntry & {
  /** Tells where the job stands, rather than what it has written. */
  isStatus?: boolean;
  isFailure?: boolean;
  /** In a console of several jobs: whose line it is. */
  jobId?: string;
};

const MAX_LINES = 2000;
const PROGRESS = /^status: /;

export function describeEvent(event: JobStreamEvent): Omit<JobLine, 'ts'> {
  if (event.type === 'log') return { message: event.message };
  if (event.type === 'done') {
    return { message: `done: ${event.status}`, isStatus: true, isFailure: event.status !== 'completed' };
  }
  const progress = `status: ${event.status} • ${event.progress}%`;
  return { message: event.paused ? `${progress} • paused` : progress, isStatus: true };
}

/** One progress takes the place of the last, or a hundred of them would hide what the job has to say. */
export function addLine(lines: readonly JobLine[], line: Omit<JobLine, 'ts'>): JobLine[] {
  const last = lines.at(-1);
  const isNewerProgress = last && isProgress(last) && isProgress(line);
  const kept = isNewerProgress ? lines.slice(0, -1) : lines.slice(1 - MAX_LINES);
  return [...kept, { ...line, ts: new Date().toISOString() }];
}

function isProgress({ message, isStatus }: Omit<JobLine, 'ts'>): boolean {
  return isStatus === true && PROGRESS.test(message);
}
