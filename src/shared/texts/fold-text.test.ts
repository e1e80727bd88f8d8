/*
 * Holds the ways of searching to one another: what somebody types must be found by the pattern
 * over the text as it stands, by comparing folded texts, and by the filter for lists. Each row
 * gives the typed words, the text and the very piece of it that the pattern should match.
 */
import { expect, test } from 'vitest';
import { createTextFilter, foldText } from './fold-text.js';
import { foldedPattern } from './folded-pattern.js';

test.each([
  ['Zurich', 'a weekend in Zürich, twice', 'Zürich'],
  ['Zürich', 'a weekend in Zurich', 'Zurich'],
  // As Macs store it.
  ['gärtner häuser', 'Gärtner Häuser.png'.normalize('NFD'), 'Gärtner Häuser'.normalize('NFD')],
  ['strasse', 'Die STRAẞE und die Straße', 'STRAẞE'],
  // A word may be cut in the middle of a letter.
  ['schlos', 'im Schloßgarten', 'Schloß'],
  ['soren of lodz', 'Søren\nof Łódź', 'Søren\nof Łódź'],
  ['"Don\'t" - Emil\'s', 'he said “Don’t” – Emil’s idea', '“Don’t” – Emil’s'],
  ['ديوان', 'از دیوان حافظ', 'دیوان'],
  ['کتابهای', 'کتاب‌های ۱۲', 'کتاب‌های'],
  ['۱۲', 'page 12', '12'],
  ['090-1234', '電話は０９０－１２３４です', '０９０－１２３４'],
  ['０９０', 'call 090-1234', '090'],
  ['ABC 商事', 'ＡＢＣ　商事', 'ＡＢＣ　商事'],
  ['コーヒーとパン', 'ｺｰﾋｰとﾊﾟﾝ', 'ｺｰﾋｰとﾊﾟﾝ'],
  ['ﾃﾞｰﾀ', 'データベース'.normalize('NFD'), 'データ'.normalize('NFD')],
  ['한국어', '한국어.txt'.normalize('NFD'), '한국어'.normalize('NFD')],
  ['أحمد', 'اِلْتَقَيْتُ بِأَحْمَد', 'أَحْمَد'],
  ['احمد', 'أحمد'.normalize('NFD'), 'أحمد'.normalize('NFD')],
  ['القهوة', 'الْقَهْوَة والقهـــوة', 'الْقَهْوَة'],
  ['שלום', 'שָׁלוֹם', 'שָׁלוֹם'],
  ['CO2', 'mehr CO₂ in der Luft', 'CO₂'],
  ['NO₃', 'NO3- im Wasser', 'NO3'],
  ['7 \u03bcg/L', 'Nitrat: 7 \u00b5g/L', '7 \u00b5g/L'],
  ['\u00b5g/L', 'in \u03bcg/L', '\u03bcg/L'],
  // As PDF files have it.
  ['finden', 'zu ﬁnden', 'ﬁnden'],
  ['a.c (b-c]', 'abc a.c (b-c]', 'a.c (b-c]'],
])('%j finds what stands in %j', (typed, text, found) => {
  // The match is compared in the text's own spelling, since the pattern runs over the unfolded
  // text.
  expect(new RegExp(foldedPattern(typed), 'i').exec(text)?.[0]).toBe(found);
  // Folding keeps line breaks, which the pattern accepts as blanks, so they are evened out here
  // first.
  expect(foldText(text).replace(/\s+/g, ' ')).toContain(foldText(typed));
  expect(createTextFilter(typed)('', text)).toBe(true);
  // Each typed word must occur, so a single one that no row contains makes the filter refuse.
  expect(createTextFilter(`${typed} quince`)(text)).toBe(false);
});
