/*
 * Checks that texts are cut only between whole characters, from either end, and that a mark is
 * added where something was cut. Lengths count UTF-16 units, so one visible character may take
 * several of them.
 */
import { expect, test } from 'vitest';
import { cutText, cutTextStart, fitText, shortenText } from './cut-text.js';

const FAMILY = '👨‍👩‍👧‍👦';
const ACCENTED = 'e\u0301';
/**
 * Longer than the stretch that `cutText` looks at around a cut, so this letter may be parted
 * between its accents.
 */
const MANY_ACCENTS = `a${'\u0301'.repeat(500)}`;
const MANY_TAGS = `🏴${'\u{e0067}'.repeat(500)}`;

test.each([
  ['plain text', 'one two', 3, 'one', 'two'],
  ['a text that fits', 'one', 3, 'one', 'one'],
  ['nothing', 'one', 0, '', ''],
  ['an emoji', 'a🌊b', 2, 'a', 'b'],
  ['between two emoji', '🌊🌊', 2, '🌊', '🌊'],
  ['a skin colour', 'a👍🏽b', 3, 'a', 'b'],
  ['a family', `a${FAMILY}b`, 6, 'a', 'b'],
  ['a flag', 'a🇫🇷b', 3, 'a', 'b'],
  ['between two flags', '🇫🇷🇩🇪', 4, '🇫🇷', '🇩🇪'],
  ['an accent of its own', `a${ACCENTED}b`, 2, 'a', 'b'],
  ['a Korean syllable in parts', 'a\u1112\u1161\u11abb', 2, 'a', 'b'],
  ['Chinese', '记忆的内容', 2, '记忆', '内容'],
  [
    'a long text',
    `${'wave '.repeat(100)}${FAMILY}${' wave'.repeat(100)}`,
    505,
    'wave '.repeat(100),
    ' wave'.repeat(100),
  ],
  [
    'more accents than a letter has',
    `${MANY_ACCENTS}a`,
    100,
    MANY_ACCENTS.slice(0, 100),
    `${'\u0301'.repeat(99)}a`,
  ],
])('%s is cut between two characters', (_, text, length, start, end) => {
  // Both cuts give up the character they would go through: in "a🌊b", four units long, the middle
  // lies within the wave, which leaves "a" and "b".
  expect([cutText(text, length), cutTextStart(text, length)]).toEqual([start, end]);
});

test('however many signs make a character, none of them is halved', () => {
  for (let length = 0; length < MANY_TAGS.length; length += 1) {
    const cuts = [cutText(MANY_TAGS, length), cutTextStart(MANY_TAGS, length)];
    // Each sign here takes two units, so an odd length must yield one unit less. With the flag
    // `u`, `\p{Cs}` matches only a half without its partner.
    expect(cuts.every((cut) => cut.length <= length && !/\p{Cs}/u.test(cut))).toBe(true);
  }
});

test('a mark tells that a text was cut, on top of the length or within it', () => {
  const shorten = [shortenText, fitText];
  expect(shorten.map((change) => change('four', 4))).toEqual(['four', 'four']);
  expect(shorten.map((change) => change('fives', 4))).toEqual(['five…', 'fiv…']);
  // The seventh unit is half of the wave, so the first cut falls back to six. The second keeps 7 -
  // 3 = 4 units before the mark.
  expect(shorten.map((change) => change('seven 🌊', 7, '...'))).toEqual(['seven ...', 'seve...']);
});
