/*
 * Pins down how a piece starts and how it is exported: default fields, removal of planning labels,
 * file names, day prefixes, and the choice between finalised text and draft. The tables feed their
 * rows one by one to the function under test. Export cases get their pieces from `finalizedPiece`,
 * which builds on `defaultPiece`, so a changed default can shift their results too.
 */
import { expect, test } from 'vitest';
import type { WritingPiece } from './writing.js';
import { buildExportSlug, pickExportSource, validateDatePrefix } from './writing-export.js';
import { stripAtomicBlockLabels } from './writing-labels.js';
import { defaultPiece } from './writing-piece.js';

// An unknown type becomes a blog, and its length is worked out from the raw value: whatever is not
// `press_release` gets 1200.
test.each([
  ['press_release', 'press_release', 450],
  ['blog', 'blog', 1200],
  ['fiction', 'blog', 1200],
  [undefined, 'blog', 1200],
])('a new piece of type %j', (wanted, writingType, targetLength) => {
  const piece = defaultPiece(wanted, new Date('2026-03-04T10:22:31.500Z'));
  expect(piece).toMatchObject({ writingType, brief: { targetLength }, quotesProtected: true });
  // Colons and the dot become hyphens, then the cut at 19 characters drops the milliseconds.
  expect(piece.id).toMatch(/^piece_2026-03-04T10-22-31_[a-z0-9]{4}$/);
});

// "## AB-02" stands alone, so its heading marks and blank lines go too. "ab-7" does not count from
// 01, but passes because every line starts with a label.
test.each([
  ['**AB-01:** First.\n\n**AB-02**: Second.', 'First.\n\nSecond.'],
  ['## AB-01 — Setup\n\nText\n\n## AB-02\n\nText', '## Setup\n\nText\n\nText'],
  ['ab-7 — lower case', 'lower case'],
  ['<h2>A</h2><p><strong>AB-01:</strong> Text</p>', '<h2>A</h2><p>Text</p>'],
])('planning labels go: %j', (draft, expected) => {
  expect(stripAtomicBlockLabels(draft)).toBe(expected);
});

// The third text counts upwards, yet starts with "1" instead of "01" and has lines without a
// label, so it is not taken for a plan.
test.each([
  'Order part AB-200 today, or SLAB-12.\n\n- one\n  - two  (AB-testing)\n\n```py\nif x:\n    y\n```\n',
  '# Pumps\n\n## AB-200: the new valve\n\n- AB-1: pump\n- AB-12: pump',
  '## AB-1: the small valve\n\nText\n\n## AB-2: the large valve\n\nText',
])('all else stays: %j', (draft) => expect(stripAtomicBlockLabels(draft)).toBe(draft));

// The repeated words make 119 characters; the cut at 80 ends in a hyphen, and going back to it
// leaves 16 words. Without a hyphen, the cut stays at 80.
test.each([
  ['Version 0.8.9 Release Notes!', 'version-0.8.9-release-notes'],
  ['Résumé_tips', 'résumé_tips'],
  ['व्यायाम दिनचर्या', 'व्यायाम-दिनचर्या'],
  ['...hidden', 'hidden'],
  ['?!', 'untitled'],
  ['', 'untitled'],
  ['word '.repeat(24), Array(16).fill('word').join('-')],
  ['x'.repeat(120), 'x'.repeat(80)],
])('the file of %j is called %s', (title, slug) => {
  expect(buildExportSlug(title)).toBe(slug);
});

test.each([
  [' 2026-05-17 ', '2026-05-17'],
  ['2026-02-31', ''],
  ['2026-05-17/../x', ''],
])('as a day, %j is %j', (value, day) => {
  expect(validateDatePrefix(value)).toBe(day);
});

const FINALIZED_AT = '2026-01-01T10:00:00.000Z';

function finalizedPiece(
  changes: Partial<WritingPiece> = {},
  output: Partial<WritingPiece['finalizeOutput']> = {},
) {
  // `changes` is spread last, so a `finalizeOutput` in it replaces this one whole, `output`
  // included.
  const finalizeOutput = {
    finalDraft: 'final',
    bulletSummary: ['a'],
    faqs: [{ question: 'q', answer: 'a' }],
    finalizedAt: FINALIZED_AT,
    ...output,
  } as WritingPiece['finalizeOutput'];
  return { ...defaultPiece('blog'), draft: 'draft', updatedAt: FINALIZED_AT, finalizeOutput, ...changes };
}

// Exactly 60 seconds is still tolerated, 61 is not. Once `inputDraft` is there, the texts are
// compared and the times no longer count.
test.each([
  ['saved within a minute', finalizedPiece({ updatedAt: '2026-01-01T10:01:00.000Z' }), 'final'],
  ['saved later', finalizedPiece({ updatedAt: '2026-01-01T10:01:01.000Z' }), 'draft'],
  [
    'the same draft, saved later',
    finalizedPiece({ updatedAt: '2026-02-01' }, { inputDraft: 'draft' }),
    'final',
  ],
  ['another draft at once', finalizedPiece({ draft: 'more' }, { inputDraft: 'draft' }), 'more'],
  ['the finalised text taken over', finalizedPiece({ draft: 'final' }, { inputDraft: 'draft' }), 'final'],
  [
    'questions lost on the way',
    finalizedPiece({ draft: 'x\n## Frequently Asked Questions' }, { faqs: [] }),
    'x\n## Frequently Asked Questions',
  ],
  [
    "the author's own questions",
    finalizedPiece(
      { draft: '## Frequently Asked Questions' },
      { faqs: [], finalDraft: '## Frequently asked questions' },
    ),
    '## Frequently asked questions',
  ],
  [
    'a press release has none to lose',
    finalizedPiece({ writingType: 'press_release', draft: '<h2>Frequently asked' }, { faqs: [] }),
    'final',
  ],
  [
    'finalised, and refused',
    finalizedPiece({
      finalizeOutput: { finalDraft: 'final', inputDraft: 'draft', isDecided: true } as never,
    }),
    'draft',
  ],
  ['never finalised', finalizedPiece({ finalizeOutput: null }), 'draft'],
])('what is exported: %s', (_case, piece, source) => {
  expect(pickExportSource(piece).source).toBe(source);
});
