import { expect, test } from 'vitest';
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
    'Assistant: No, never.',
  ],
])('a %s is told by its title and its words, not as it is stored', (type, content, data, title, text) => {
  const record = { type, content, data };
  expect([headingOf(record), excerptOf(record, 'five').text]).toEqual([title, text]);
});
