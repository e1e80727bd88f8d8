import { expect, test } from 'vitest';
import type { JobStatus } from '../../../../shared/jobs.js';
import { arrangeJobs, findPhase } from './arrange-jobs.js';
import { addLine, describeEvent, type JobLine } from './job-lines.js';
import { formatDuration } from './job-times.js';

test('what is still to be done is listed before dozens of jobs that have ended', () => {
  const job = (id: number, status: JobStatus) => ({
    id: String(id),
    type: 'embed-index',
    status,
    progress: 0,
    createdAt: '',
  });
  const ended = Array.from({ length: 12 }, (_, id) => job(id, id % 2 ? 'completed' : 'failed'));
  const shown = arrangeJobs([...ended, job(12, 'running'), job(13, 'running')]);
  expect(shown.map(({ id }) => id)).toEqual(['12', '13', '11', '10', '9', '8', '7', '6', '5', '4']);
});

test.each([
  [-1, '—'],
  [Number.NaN, '—'],
  [999, '<1s'],
  [59_400, '59s'],
  [59_600, '1m 0s'],
  [3_599_900, '1h 0m'],
  [3_720_000, '1h 2m'],
])('%d ms read as %s', (durationMs, text) => {
  expect(formatDuration(durationMs)).toBe(text);
});

test.each([
  [['Phase 1: Sweep', 'Phase 2b-retry: LLM scoring (batch 3 of 9)', 'done 5'], 'Phase 2b-retry: LLM scoring'],
  [[`phase 3: ${'x'.repeat(80)}`], `Phase 3: ${'x'.repeat(60)}`],
  [['Phases are not stages: no'], null],
])('the stage of %j is told', (messages, phase) => {
  expect(findPhase(messages.map((message) => ({ message })))).toBe(phase);
});

test('progress takes the place of earlier progress and never of what the job has written', () => {
  const events = [
    { type: 'status', status: 'running', progress: 1 },
    { type: 'status', status: 'paused', progress: 2, paused: true },
    { type: 'log', message: 'status: what the job says of the boat' },
    { type: 'status', status: 'running', progress: 3 },
    { type: 'done', status: 'failed', progress: 3, result: null, error: 'x' },
  ] as const;
  const lines = events.reduce<JobLine[]>((all, event) => addLine(all, describeEvent(event)), []);
  expect(lines.map(({ message }) => message)).toEqual([
    'status: paused • 2% • paused',
    'status: what the job says of the boat',
    'status: running • 3%',
    'done: failed',
  ]);
});
