/*
 * Checks rules of the writing studio without a browser: title limits, labels, keyword seeds,
 * rollback messages and the state of open pieces. Tests of that state each create their own, so
 * nothing carries over.
 */
import { expect, test } from 'vitest';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { measureTitle } from './brief/measure-title.js';
import { mergeSeeds } from './keywords/use-related-keywords.js';
import { suggestionCategoryLabel } from './panels/suggestion-category.js';
import { createWriting } from './state/writing.js';
import { isRewritten } from './state/writing-state.js';
import { describeRollback } from './steps/history-entries.js';

// The rows sit at the limits: 55 characters and 540 pixels still pass, one more of either warns,
// and 61 or 581 is over. Mobile still passes at 581 and is over at 921.
test.each([
  ['x'.repeat(55), 540, ['ok', 'ok', 'ok']],
  ['x'.repeat(56), 541, ['warn', 'warn', 'ok']],
  ['x'.repeat(61), 581, ['over', 'over', 'ok']],
  ['x'.repeat(10), 921, ['ok', 'over', 'over']],
])('a title of %s, %d pixels wide', (title, px, expected) => {
  const { charStatus, desktopStatus, mobileStatus } = measureTitle(title, () => px);
  expect([charStatus, desktopStatus, mobileStatus]).toEqual(expected);
});

// Plain objects inherit a 'constructor', so a bare lookup in a table of labels would find a
// function instead of nothing.
test.each([
  ['llm_ism', 'AI-isms'],
  ['call-to  ACTION_', 'Call To Action'],
  ['constructor', 'Constructor'],
  ['', 'Other'],
])('suggestions of the kind %j', (key, label) => {
  expect(suggestionCategoryLabel(key)).toBe(label);
});

// The list ends at 20: 18 are known, 'Seed 1' is a duplicate despite its capital, 'a' and 'b' fit,
// and 'c' does not.
test('found seeds fill up the list, and change nothing in it', () => {
  const known = Array.from({ length: 18 }, (_, index) => `seed ${index}`);
  expect(mergeSeeds(known, ['Seed 1', 'a', 'b', 'c'])).toEqual([...known, 'a', 'b']);
});

// Positions count from 0 at the newest, so position 2 is entry #3 with two later ones.
test.each([
  [0, false, /^Roll back to the draft state .* at entry #1\? The history isn't modified/],
  [1, false, /PAST 1 later refine — /],
  [2, true, /^Restore the revision from entry #3\?.*PAST 2 later refines — /],
])('going back past %d entries', (position, isLegacy, message) => {
  expect(describeRollback({ ranAt: '' } as RefinerHistoryEntry, position, isLegacy)).toMatch(message);
});

test('nobody can type until the last step has ended that gives the piece another draft', async () => {
  const writing = createWriting();
  const piece = defaultPiece('blog');
  writing.showPiece(piece);
  const isCovered = () => isRewritten(writing.state.getState(), piece.id);
  const options = { failure: '', rewrites: true };
  let finish = (_answer: null) => {};
  const answer = new Promise<null>((resolve) => {
    finish = resolve;
  });
  // Not awaited: it must still be running when the second step ends, to show that one ending does
  // not uncover the other's draft.
  const drafting = writing.runStep('draft', () => answer, options);
  await writing.runStep('revertFixes', async () => null, options);
  expect(isCovered()).toBe(true);
  finish(null);
  await drafting;
  expect(isCovered()).toBe(false);
});

test.each([
  ['blog', 'press_release'],
  ['all', 'all'],
] as const)('a shelf that showed %s shows a new press release', (before, after) => {
  const writing = createWriting();
  writing.state.setState({ shelfType: before });
  writing.showPiece(defaultPiece('press_release'));
  writing.closePiece();
  expect(writing.state.getState().shelfType).toBe(after);
});
