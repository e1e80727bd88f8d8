/*
 * Checks that a date tag goes before the timestamp, which stands in when there is none, and that
 * records without content or of another type are left out.
 */
import { expect, test } from 'vitest';
import { listTimelineEvents } from './timeline-events.js';

test('life events carry the date that the user gave, else that of the record', async () => {
  const event = { type: 'timeline_event', content: 'Moved', timestamp: '2024-05-06T07:08:09.000Z' };
  const events = await listTimelineEvents({
    getMemories: async () => [
      { ...event, tags: ['place', 'timeline-date:1999-04'] },
      event,
      { ...event, content: '' },
      { ...event, type: 'memo' },
    ],
  });
  expect(events.map(({ date }) => date)).toEqual(['1999-04', '2024-05-06']);
});
