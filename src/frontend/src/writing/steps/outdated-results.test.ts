/*
 * Runs findOutdated on four drafts against the same refinement and fact-check, from an untouched
 * text to an unrelated one.
 */
import { expect, test } from 'vitest';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { findOutdated } from './outdated-results.js';

const CHECKED = 'Ships leave at dawn. They come back late.\n\nGulls sleep on the water. Nobody counts them.';
const REVISED =
  'At dawn all ships leave. Late they return.\n\nOn the water gulls sleep. They stay uncounted.';

// In the third row the refinement still fits, because it is held against both its input and its
// revision; the fact-check knows only `CHECKED`, so it alone is outdated.
test.each([
  ['as it was', CHECKED, []],
  ['with a sentence that was corrected since', CHECKED.replace('late', 'early'), []],
  ['as the refining has left it', REVISED, ['factCheck']],
  ['another one', 'Tides rise twice a day. The moon pulls them.', ['refine', 'factCheck']],
])('the results are held against the text: %s', (_, draft, outdated) => {
  const refinement = { inputDraft: CHECKED, result: { revisedDraft: REVISED } };
  const piece = {
    ...defaultPiece(),
    draft,
    factCheckOutput: {},
    factCheckedDraft: CHECKED,
  };
  expect([...findOutdated(piece as never, refinement as never)]).toEqual(outdated);
});
