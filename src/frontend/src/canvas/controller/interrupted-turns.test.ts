/*
 * Runs endInterruptedTurn over a table of saved node data, one row for each kind of unfinished
 * work, and compares the whole node that comes back. The last two rows hold data that must come
 * back unchanged.
 */
import { expect, test } from 'vitest';
import type { NodeData } from '#shared/graph/graph-records.js';
import { endInterruptedTurn } from './interrupted-turns.js';

const REASON = 'Kestrelbay closed before this answer was complete.';
/**
 * Expected for a lone tool node and for a call within a group alike, as both get their end from
 * findCallEnd.
 */
const LOST = { status: 'unknown', toolResult: '(Kestrelbay closed before the result arrived)' };
/**
 * A call with a result keeps it, and counts as the one success beside the lost call, which is
 * counted neither as success nor as error.
 */
const done = { toolName: 'fs-read', toolResult: 'Text', status: 'success' };

test.each<[string, NodeData, NodeData]>([
  [
    'a message can be sent again',
    { userMessage: 'Hello', interactionState: 'processing', cancelHandleId: 'turn_1' },
    { userMessage: 'Hello', interactionState: 'ready', label: 'Interrupted - Try Again', error: REASON },
  ],
  [
    'half an answer stays and says so',
    { content: 'Half', streamStatus: 'streaming' },
    { content: 'Half', streamStatus: 'error', error: REASON },
  ],
  [
    'a roundtable keeps who has spoken',
    {
      roundtableResults: [{ text: 'Sail.' }, { text: 'Ro', isGrowing: true }],
      synthesisProcess: { stage: 'analyzing', progress: 50 },
    },
    {
      roundtableResults: [{ text: 'Sail.' }, { text: 'Ro', isHalf: true, error: REASON }],
      synthesisProcess: { stage: 'complete', progress: 100 },
      error: REASON,
    },
  ],
  [
    'a tool runs no more',
    { toolName: 'fs-write', toolResult: 'Running…', status: 'pending' },
    { toolName: 'fs-write', ...LOST },
  ],
  [
    'nor does one of several',
    { toolCalls: [done, { toolName: 'fs-write', status: 'pending' }], streamActive: true },
    {
      toolCalls: [done, { toolName: 'fs-write', ...LOST }],
      successCount: 1,
      errorCount: 0,
      streamActive: false,
    },
  ],
  [
    'a picture can be asked for again',
    { prompt: 'Fog', status: 'generating' },
    { prompt: 'Fog', status: 'error', errorMessage: 'Kestrelbay closed before this was finished.' },
  ],
  ['a decision still waits for the user', { status: 'pending' }, { status: 'pending' }],
  [
    'what had ended stays as it was',
    { userMessage: 'Hello', interactionState: 'sent' },
    { userMessage: 'Hello', interactionState: 'sent' },
  ],
])('after an end in the middle of an answer, %s', (_, saved, shown) => {
  const node = { id: 'n', position: { x: 0, y: 0 } };
  // The cause passed here begins each expected reason, so the two must change together. toEqual
  // ignores keys that are undefined, which is why the first row can leave out the cleared
  // cancelHandleId.
  expect(endInterruptedTurn({ ...node, data: saved }, 'Kestrelbay closed')).toEqual({ ...node, data: shown });
});
