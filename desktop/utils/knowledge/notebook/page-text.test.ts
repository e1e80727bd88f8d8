/*
 * Sends one page through the three converters and compares what each makes of quotes, struck-out
 * words and raised digits.
 */
import { expect, test } from 'vitest';
import { toPageText } from './page-text.js';
import { toPlainLine, toToldLine } from './plain-line.js';

const PAGE =
  '<p>Lost in 1627<sup>3</sup>, on <s>4 May</s> 5 May: 10<sup>2</sup> ships.</p><blockquote><p>We have lost four.</p><p>Pray.</p></blockquote><p>So he says.</p>';

test('models learn what a page only quotes or has struck out, and no mark becomes part of a date', async () => {
  expect(await toPageText(PAGE)).toBe(
    'Lost in 1627³, on ~~4 May~~ 5 May: 10² ships.\n\n> We have lost four.\n\n> Pray.\n\nSo he says.',
  );
  // Both quoted paragraphs share one pair of quotation marks here, while Markdown marks each by
  // itself.
  expect(toToldLine(PAGE)).toBe(
    'Lost in 1627³, on ~~4 May~~ 5 May: 10² ships. “We have lost four. Pray.” So he says.',
  );
  // Whoever searches for "on 4 May" finds it.
  expect(toPlainLine(PAGE)).toContain('on 4 May 5 May');
});
