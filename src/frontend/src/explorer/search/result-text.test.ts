/*
 * Checks how a stored record becomes a heading and an excerpt, and which piece `cutAround` takes
 * from a long text.
 */
import { expect, test } from 'vitest';
import { cutAround } from '#lib/words/cut-around.js';
import { excerptOf, headingOf } from './result-text.js';

test.each([
  ['memo', '## - Tides\nThe tide turns at **five**.', {}, 'Tides', 'The tide turns at five.'],
  [
    'notebook_page',
    '[Notebook Page: Knots]\nBreadcrumb: ada → Boats\n\nA bowline holds.',
    { notebookTitle: 'Knots' },
    'Knots',
    'A bowline holds.',
  ],
  [
    'conversation',
    'User: [2026-04-05 12:00] Does a bowline slip?\n\nAssistant: `No`, never.',
    {},
    'Does a bowline slip?',
    'No, never.',
  ],
  [
    'imported_chatgpt_memory',
    '[Image 40x30]\nDoes this rack hold?\nIt is old.',
    {},
    'Does this rack hold?',
    'It is old.',
  ],
])('a %s is told by its title and its words, not as it is stored', (type, content, data, title, text) => {
  const record = { type, content, data };
  // Each of the four texts is shorter than an excerpt may be, so it comes whole, whether "five"
  // stands in it or not.
  expect([headingOf(record), excerptOf(record, /five/g)]).toEqual([title, text]);
});

test('an excerpt holds whole words, with the first that was looked for among them', () => {
  // The eight sentences take 208 characters, so a piece of 80 from the start would miss "mud".
  const text = `${'A drain takes water away. '.repeat(8)}Teachers worry about mud. After two years they count fewer bones.`;
  expect(cutAround(text, /mud/giu, 80)).toBe(
    '…A drain takes water away. Teachers worry about mud. After two years they count…',
  );
  // Japanese has no blanks between its words.
  const japanese = `散歩 ${'今日は海まで歩きました。'.repeat(9)}潮は五時に変わります。${'風が強い。'.repeat(20)}`;
  // The only blank follows the second character, so looking for blanks alone would find no place
  // to cut near 潮.
  expect(cutAround(japanese, /潮/gu, 80)).toMatch(/^….*潮は五時に変わります。.*…$/);
  expect(cutAround(japanese, null, 80)).toHaveLength(81);
});
