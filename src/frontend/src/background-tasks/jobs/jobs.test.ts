/*
 * Checks the functions that put jobs into words: durations, the phase found in a log, what came of
 * a job, and how progress lines replace each other. Tables of inputs and expected texts drive the
 * first three, while the last sends a run of events through describeEvent and addLine.
 */
import { expect, test } from 'vitest';
import { describeResult } from './describe-result.js';
import { findPhase } from './find-phase.js';
import { addLine, describeEvent, type JobLine } from './job-lines.js';
import { formatDuration } from './job-times.js';

// Rounding comes before the split into units: 59,600 ms become 60 seconds and read as 1m 0s, and
// 3,599,900 ms become 3600 seconds and read as 1h 0m.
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

// A later line that names no phase does not hide the phase before it, what stands in brackets is
// left out, and a long text is cut.
test.each([
  [
    ['Phase 1: Sweep', 'Phase 2b-retry: LLM scoring (batch 3 of 9)', 'done 5'],
    { text: 'Phase 2b-retry: LLM scoring', meaning: 'A model reads your memories' },
  ],
  [[`phase 9: ${'x'.repeat(80)}`], { text: `Phase 9: ${'x'.repeat(60)}` }],
  [['Phases are not stages: no'], null],
])('the stage of %j is told', (messages, phase) => {
  expect(findPhase(messages.map((message) => ({ message })))).toEqual(phase);
});

// The first case adds 20 and 11 to 31 and leaves out the 2 edges.
test.each([
  [
    'dream-cycle',
    { heuristicArchived: 20, llmArchived: 11, orphanEdgesArchived: 2 },
    '31 memories set aside',
  ],
  ['import-claude', { imported: 1 }, '1 new memory'],
  [
    'consolidation-write',
    { memosCreated: 1, itemsCovered: 3, failedCount: 1 },
    '3 memories summed up in 1 new memo. A part failed, and the next run tries it again',
  ],
  [
    'consolidation-write',
    { memosCreated: 0, itemsCovered: 0, failedCount: 0 },
    'There was nothing to sum up',
  ],
  [
    'timeline-scan',
    { processed: 60, unreadCount: 30, total: 100, proposalCount: 1 },
    '1 event found in 30 of 100 memories',
  ],
  ['unheard-of', null, ''],
  ['import-twitter-sync', { imported: 1, errors: 2 }, '1 new memory. Not all could be read'],
  ['import-cursor-db', { imported: 30, cancelled: true }, 'You have stopped it after 30 new memories'],
])('what came of a %s', (type, result, text) => {
  expect(describeResult({ type, status: 'completed', result })).toBe(text);
});

// The log message also begins with "status: " but lacks isStatus, so it stays. As it then stands
// last, the 3% is added after it instead of replacing the 2%.
test('progress takes the place of earlier progress and never of what the job has written', () => {
  const events = [
    { type: 'status', status: 'running', progress: 1 },
    { type: 'status', status: 'paused', progress: 2, paused: true },
    { type: 'log', message: 'status: what the job says of the boat' },
    { type: 'status', status: 'running', progress: 3 },
    { type: 'done', status: 'failed', progress: 3, result: null, error: 'x' },
  ] as const;
  const lines = events.reduce<JobLine[]>((all, event) => addLine(all, describeEvent(event)), []);
  // Only the messages are compared, as addLine stamps each line with the current time.
  expect(lines.map(({ message }) => message)).toEqual([
    'status: paused • 2% • paused',
    'status: what the job says of the boat',
    'status: running • 3%',
    'done: failed',
  ]);
});
