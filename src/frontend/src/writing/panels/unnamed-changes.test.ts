/*
 * Checks that `findUnnamedChanges` reports what a revision changes without a suggestion that names
 * it.
 */
import { expect, test } from 'vitest';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { findUnnamedChanges } from './unnamed-changes.js';

test('a revision shows what it changes beyond its suggestions', () => {
  const inputDraft =
    'Boats leave every day at dawn, as they always did.\n\nNobody counts them.\n\nWe do not know why.';
  // The first suggestion accounts for the change at dawn, so that one must not be reported. The
  // second has only a reason and changes no text.
  const refinement = {
    inputDraft,
    result: {
      suggestions: [
        { original: 'every day at dawn', suggested: 'every day at first light' },
        { reason: 'Good.' },
      ],
      revisedDraft: 'Boats leave every day at first light, as they very often did.\n\nNobody counts them.',
    },
  } as RefinerHistoryEntry;
  // An array has to match in length too, so a third entry would fail. The removed paragraph has an
  // empty `suggested`.
  expect(findUnnamedChanges(refinement)).toMatchObject([
    {
      original: expect.stringContaining('they always did'),
      suggested: expect.stringContaining('they very often did'),
    },
    { original: 'We do not know why.', suggested: '' },
  ]);
});
