import { cutText } from '../../../../shared/cut-text.js';
import { hasEnded, type JobLogEntry, type ListedJob } from '../../../../shared/jobs.js';

const SHOWN_COUNT = 10;
const PHASE = /Phase\s+(\d+[a-z]?(?:-\w+)?)\s*:\s*(.+)/i;
const MAX_PHASE_LENGTH = 60;

/** What is still to be done in its order, then what has ended, the newest first. */
export function arrangeJobs(jobs: readonly ListedJob[]): ListedJob[] {
  const ended = jobs.filter(hasEnded).reverse();
  return [...jobs.filter((job) => !hasEnded(job)), ...ended].slice(0, SHOWN_COUNT);
}

export function isAtWork({ status }: ListedJob): boolean {
  return status === 'running' || status === 'paused';
}

/** What the job has last said of its stage, as in "Phase 2b: LLM quality scoring". */
export function findPhase(lines: readonly Pick<JobLogEntry, 'message'>[]): string | null {
  for (const { message } of lines.toReversed()) {
    const [, id, text = ''] = PHASE.exec(message) ?? [];
    if (id) {
      return `Phase ${id}: ${cutText(text.replace(/\s*\([^()]*\)\s*$/, ''), MAX_PHASE_LENGTH).trim()}`;
    }
  }
  return null;
}
