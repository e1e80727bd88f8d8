import { expect, test } from 'vitest';
import { joinFacts } from './join-facts.js';

test('a number behind an Arabic name does not get into it, and other lines hold no hidden signs', () => {
  expect(joinFacts('رحلة', '6 questions')).toBe('\u2068رحلة\u2069 · 6 questions');
  expect(joinFacts('京都旅行', '', null, '6 questions')).toBe('京都旅行 · 6 questions');
});
