/*
 * Checks how `parseCsvPreview` splits a first line into fields, and how it counts the rows it does
 * not show.
 */
import { expect, test } from 'vitest';
import { parseCsvPreview } from './csv-preview.js';

test.each([
  ['a, b ,c', ['a', 'b', 'c']],
  ['"Bern, ""old"" town", 7', ['Bern, "old" town', '7']],
  ['"""all"""', ['"all"']],
  ['5" nail, x', ['5" nail', 'x']],
  ['Preis;Menge, gesamt;"a;b"', ['Preis', 'Menge, gesamt', 'a;b']],
  ['name\tage', ['name', 'age']],
  ['Report 2026\na|b', ['Report 2026']],
])('the fields of %j', (line, fields) => expect(parseCsvPreview(line)?.headers).toEqual(fields));

test('a table shows its head and how much more there is', () => {
  // Twelve rows after the head, of which ten are shown and two remain; the blank line counts as
  // neither.
  const lines = ['name,age', '', ...Array.from({ length: 12 }, (_, index) => `n${index},${index}`)];
  const table = parseCsvPreview(lines.join('\r\n'));
  expect(table).toMatchObject({ headers: ['name', 'age'], remainingRowCount: 2 });
  expect(table?.rows).toHaveLength(10);
  expect(parseCsvPreview(' \n\n')).toBeNull();
});
