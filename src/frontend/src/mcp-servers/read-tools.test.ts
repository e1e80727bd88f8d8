/*
 * Hands readTools a list with flaws and expects the usable parts to survive, with empty texts and
 * lists in place of the rest.
 */
import { expect, test } from 'vitest';
import { readTools } from './read-tools.js';

test('what a server says about its tools is shown as far as it makes sense', () => {
  const inputSchema = {
    properties: { place: { type: ['string', 'null'], description: { en: 'Where' } }, odd: 'text' },
    required: ['place'],
  };
  // The null entry is dropped, while bare stays, without parameters, although its schema is a
  // text.
  const tools = [null, { name: 'tides', description: 7, inputSchema }, { name: 'bare', inputSchema: 'none' }];
  expect(readTools({ tools })).toEqual([
    {
      name: 'tides',
      description: '',
      parameters: [
        { name: 'place', type: 'string | null', description: '', isRequired: true },
        { name: 'odd', type: '', description: '', isRequired: false },
      ],
    },
    { name: 'bare', description: '', parameters: [] },
  ]);
});
