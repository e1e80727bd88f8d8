import type { JobLogEntry, ListedJob } from '#shared/jobs/jobs.js';
import { cutText } from '#shared/texts/cut-text.js';

const PHASE = /Phase\s+(\d+[a-z]?(?:-\w+)?)\s*:\s*(.+)/i;
const MAX_PHASE_LENGTH = 60;

/** What the Dream Cycle does in its phases, by their numbers. */
const MEANINGS = [
  'Looking for what is empty, broken or repeated',
  'A model reads your memories',
  'Taking what was set aside out of the search',
  'Writing down what was done',
  'Lumora thinks about what she has read',
  'Checking whether your keystones still hold',
];

export function isAtWork({ status }: ListedJob): boolean {
  return status === 'running' || status === 'paused';
}

/** What the job has last said of its stage, as in "Phase 2b: LLM quality scoring", and what that means. */
export function findPhase(
  lines: readonly Pick<JobLogEntry, 'message'>[],
): { text: string; meaning: string | undefined } | null {
  for (const { message } of lines.toReversed()) {
    const [, id, text = ''] = PHASE.exec(message) ?? [];
    if (id) {
      const stage = cutText(text.replace(/\s*\([^()]*\)\s*$/, ''), MAX_PHASE_LENGTH).trim();
      return { text: `Phase ${id}: ${stage}`, meaning: MEANINGS[Number.parseInt(id, 10) - 1] };
    }
  }
  return null;
}
