/*
 * Compares how often a term begins in a text with the places that are marked in the rendered HTML.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { countFindMatches } from './find-matches.js';
import { highlightFindMatches } from './highlight-find-matches.js';

/**
 * The class attributes are dropped, so that a change of looks breaks no expected string.
 */
const mark = (text: string, term: string) =>
  renderToStaticMarkup(highlightFindMatches(text, term, 1)).replace(/ class="[^"]*"/g, '');

// "ANA" begins at 0, 2 and 4, but a mark at 2 would overlap the first, so two are drawn. "ti" is
// counted, yet is too short to be marked.
test.each([
  ['ananana', 'ANA', 3, '<mark>ana</mark>n<mark>ana</mark>'],
  ['a (b.c) abbc', '(b.', 1, 'a <mark>(b.</mark>c) abbc'],
  // In small letters the first one takes two places.
  ['İİ tide', 'tide', 1, 'İİ <mark>tide</mark>'],
  ['tide', 'ti', 1, 'tide'],
  ['<b>tide</b>', 'none', 0, '&lt;b&gt;tide&lt;/b&gt;'],
])('in %j, %j begins %i times', (text, term, count, marked) => {
  expect(countFindMatches(text, term)).toBe(count);
  expect(mark(text, term)).toBe(marked);
});

test('no more than 500 places are marked', () => {
  expect(mark('tide '.repeat(700), 'tide').match(/<mark>/g)).toHaveLength(500);
});
