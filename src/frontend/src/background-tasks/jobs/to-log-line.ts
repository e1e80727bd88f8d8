/*
 * Turns a job's line into one for the log view; failure outranks status in tone.
 */
import type { LogLine } from '#lib/ui/log-lines.js';
import type { JobLine } from './job-lines.js';

export function toLogLine({ message, isStatus, isFailure }: JobLine): LogLine {
  return { text: message, tone: isFailure ? 'bad' : isStatus ? 'good' : undefined, isStrong: isStatus };
}
