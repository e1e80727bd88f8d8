import { expect, test } from 'vitest';
import { newestFirst, timeOfRecord } from './time-of-record.js';

test('the newest is what shows the latest time, whenever it was written down', () => {
  const records = [
    {
      type: 'timeline_event',
      tags: ['timeline-date:1905', 'timeline-precision:year'],
      timestamp: '2026-12-01T12:00:00Z',
    },
    { type: 'note', tags: [], timestamp: undefined },
    { type: 'chat', tags: [], timestamp: '2026-05-03T12:00:00Z' },
    { type: 'memo', tags: ['consolidated:2026-04:project'], timestamp: '2026-11-01T12:00:00Z' },
    {
      type: 'timeline_event',
      tags: ['timeline-date:2026-05-04', 'timeline-precision:day'],
      timestamp: '2020-01-01T12:00:00Z',
    },
  ];
  expect(newestFirst(records).map(timeOfRecord).slice(0, 4)).toEqual([
    'May 4, 2026',
    expect.stringContaining('3'),
    expect.stringContaining('Apr'),
    '1905',
  ]);
});
