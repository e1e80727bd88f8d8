/*
 * Checks that `fitColumns` leaves a bold word and a bold sum enough room to stay on one line in a
 * full table.
 */
import { expect, test } from 'vitest';
import { fitColumns } from './table-columns.js';

test('a price stands on one line with its currency, and a bold word is as wide as it is drawn', () => {
  const offer = [
    'No.|Work|Amount|Price|Sum',
    '1|Take down the old roof and bring it to the yard, with all its lead and gutters|140\u00a0m²|€ 12.50|1.750,00 €',
    '**Zwischensumme**||||**14.396,00\u00a0€**',
  ].map((row) =>
    row.split('|').map((cell) => ({ text: cell.replaceAll('**', ''), isBold: cell.startsWith('**') })),
  );
  const { shares } = fitColumns(offer);
  // 76 letters of the usual size stand on a line.
  const room = shares.map((share) => share * 76);
  // Each column must hold its bold word unbroken: "Zwischensumme" has 13 letters, so at least
  // 14.95.
  expect(room[0]).toBeGreaterThan('Zwischensumme'.length * 1.15);
  expect(room[4]).toBeGreaterThan('14.396,00 €'.length * 1.15);
});
