/*
 * Checks which remarks `pickTalk` finds for a topic, which sentence stands for each and in what
 * order they come. Only the passages are compared, so a failure shows the sentences themselves.
 */
import { expect, test } from 'vitest';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { pickTalk } from './find-talk.js';

/**
 * The type `chat` alone does not count as talk. The `speaker:` tag does it, so tests that pass
 * their own tags need one too.
 */
const said = (content: string, tags = ['speaker:user']): MemoryRecord => ({ type: 'chat', content, tags });

test('each talk on a topic is shown once, by the sentence that names it', () => {
  const records = [
    said('The altos were flat on Sunday. Which choir sings it faster?'),
    said('Monday is better. Which choir sings it faster?'),
    said('Can you tighten the letter?'),
    said('Choir tonight, third cold of the winter.', ['speaker:user', 'source:twitter']),
  ];
  const passages = (topic: string) => pickTalk(records, topic).map(({ passage }) => passage);
  // Two records hold this very sentence and give one passage. The last one names a choir as well,
  // but is left out as a tweet.
  expect(passages('Baroque choirs')).toEqual(['Which choir sings it faster?']);
  // Found by their meaning alone.
  expect(passages('Polyphony')).toEqual([]);
});

test('a topic is named by whole words, and the latest talk comes first', () => {
  const records = [
    { ...said('We rowed to Vegesack.'), timestamp: '2026-12-13T08:00:00Z' },
    { ...said('My script stopped after 45 rows.'), timestamp: '2026-12-20T08:00:00Z' },
    { ...said('Is rowing bad for the back?'), timestamp: '2026-12-25T08:00:00Z' },
  ];
  // “Rowing” is cut to “row” and matches “rowing” and “rowed”, but not “rows”.
  expect(pickTalk(records, 'Rowing').map(({ passage }) => passage)).toEqual([
    'Is rowing bad for the back?',
    'We rowed to Vegesack.',
  ]);
});

test.each([
  ['Tea', 'Does tea keep me awake?', 'The whole team came.'],
  ['AI', 'Will AI read my scans?', 'She said so.'],
  ['陶芸', '昨日は陶芸をした。', '昨日は茶を飲んだ。'],
  ['संगीत', 'आज संगीत सुना।', 'आज चाय पी।'],
])('a short topic like "%s" is found as well', (topic, named, other) => {
  // The other text comes first, so a match inside “team” or “said” would show up in the result.
  expect(pickTalk([said(other), said(named)], topic).map(({ passage }) => passage)).toEqual([named]);
});
