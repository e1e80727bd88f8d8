/*
 * Checks which pending groups are picked for the latest month of talks, and whether the tags of
 * memos tell of a conversation that was summed up.
 */
import { expect, test } from 'vitest';
import { pickLatestTalks, tellOfTalks } from './pick-groups.js';

/**
 * Only the key matters for picking, so size and total are the same throughout.
 */
const group = (key: string) => ({ key, size: 3, total: 3 });
const pick = (keys: string[], tags: string[] = []) => {
  const picked = pickLatestTalks(keys.map(group), [{ tags }]);
  return picked?.groups.map(({ key }) => key);
};

// In the second case the tag stands for 2026-05:conversation. That makes 2026-05:chat a double,
// and April is the latest month left.
test.each([
  [
    'single messages say the same as whole turns',
    ['2026-05:conversation', '2026-05:chat'],
    [],
    ['2026-05:conversation'],
  ],
  [
    'also when these are summed up already',
    ['2026-05:chat', '2026-04:chat'],
    ['consolidated:2026-05:conversation'],
    ['2026-04:chat'],
  ],
  [
    'posts are no conversation',
    ['2026-06:imported_twitter_memory', '2026-05:imported_claude_memory'],
    [],
    ['2026-05:imported_claude_memory'],
  ],
  ['nothing is left', ['2026-05:timeline_event'], [], undefined],
])('the latest month of conversations is summed up: %s', (_name, keys, tags, expected) => {
  // When nothing is picked, the null becomes undefined through the optional chaining in pick.
  expect(pick(keys, tags)).toEqual(expected);
});

test('who has only summed up posts has not summed up all conversations', () => {
  expect(tellOfTalks([{ tags: ['memo', 'consolidated:2026-05:imported_twitter_memory'] }])).toBe(false);
  expect(tellOfTalks([{ tags: ['memo', 'consolidated:2026-05:conversation'] }])).toBe(true);
});
