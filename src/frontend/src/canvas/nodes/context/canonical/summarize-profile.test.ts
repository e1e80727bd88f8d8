/*
 * Checks the order in which `summarizeProfile` falls back, from person and focus through prose and
 * bullets to the fixed texts.
 */
import { expect, test } from 'vitest';
import { summarizeProfile } from './summarize-profile.js';

// Blank Markdown must not keep the bullets from showing, and prose must win over bullets where
// both are there.
test.each([
  [undefined, 'No profile data available'],
  [{}, 'Profile data loaded'],
  [{ name: 'Ada', profession: 'Engineer', primary_focus: 'Looms' }, 'Ada - Engineer • Looms'],
  [{ profession: 'Engineer', primary_focus: 'Engineer' }, 'Engineer'],
  [{ primary_focus: 'Looms' }, 'Looms'],
  [{ ai_summary: { markdown: ' ', bullets: ['a', 'b', 'c', 'd'] } }, 'a • b • c'],
  [{ ai_summary: { bullets: ['a'] }, ai_generated_summary: 'Older prose' }, 'Older prose'],
])('%j reads %j', (core_profile, line) => {
  expect(summarizeProfile({ core_profile })).toBe(line);
});
