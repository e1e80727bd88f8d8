/*
 * Pins the rules for dropping a heading that repeats the title of a journal entry.
 */
import { expect, test } from 'vitest';
import { readJournalBody } from './journal-body.js';

// "Harbour, 3 May" counts as a repeat because harbour3may contains harbour; "…" has no letters at
// all, so it matches nothing.
test.each([
  ['The Quiet Harbour', '\n# the quiet harbour!\n\n  We talked.', 'We talked.'],
  ['Harbour', '# Harbour, 3 May\nWe talked.', 'We talked.'],
  ['港の朝', '# 港の朝\n話した。', '話した。'],
  // Titles without a common letter are different titles, in any script.
  ['港の朝', '# 夜の海\n話した。', '# 夜の海\n話した。'],
  ['…', '# Harbour\nWe talked.', '# Harbour\nWe talked.'],
  ['Harbour', '## Harbour\nWe talked.', '## Harbour\nWe talked.'],
  ['Harbour', 'We talked.\n# Harbour', 'We talked.\n# Harbour'],
  ['Harbour', '<h1>Harbour</h1><p>We <em>talked</em>.</p>', 'We *talked*.'],
])('the journal entry "%s" is read without a heading that repeats it', (title, content, body) => {
  expect(readJournalBody({ title, content })).toBe(body);
});
