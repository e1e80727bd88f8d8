/*
 * Holds tellFields to its exact layout: two more blanks per level, and a blank left behind a colon
 * before nested lines.
 */
import { expect, test } from 'vitest';
import { tellFields } from './tell-fields.js';

test('a question shows all that is sent, without the marks of JSON', () => {
  const sent = { to: 'ada@example.org', when: { day: 3, tags: ['calm', { a: null }], left: [] } };
  expect(tellFields(sent)).toBe(
    'to: ada@example.org\nwhen: \n  day: 3\n  tags: \n    • calm\n    • \n      a: null\n  left: (none)',
  );
});
