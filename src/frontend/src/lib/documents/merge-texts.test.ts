/*
 * Checks `mergeTexts` with small texts whose merged result is written out in full, and with one
 * long pair against a time limit. The cases derive `mine` and `theirs` from a shared base by
 * replacing words, so each shows just the edit that it is about. They cover separate and colliding
 * edits, additions at the same place, sentences that move across paragraph borders, and code,
 * which is merged by lines.
 */
import { expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import { mergeTexts } from './merge-texts.js';
import type { TextFormat } from './text-blocks.js';

const BASE = 'The canoe is green.\n\nThe raft is wet.\n\nThe end.';
/**
 * `run(a)` and `run(b)` stand next to each other, so that edits of both fall into one conflict and
 * have to be settled line by line.
 */
const CODE = 'import a\n\nrun(a)\nrun(b)';

// Where only one side changed a word or line, both edits appear and `isWhole` is true. With "blue"
// against "red" for "green", `mine` holds and `isWhole` is false, since "red" is lost. A
// half-saved "Mine" beside "Mine floats." is no loss: the longer one contains it.
test.each<[string, TextFormat, mine: string, theirs: string, merged: string, isWhole: boolean]>([
  [
    'different paragraphs',
    'markdown',
    BASE.replace('green', 'blue'),
    BASE.replace('The end.', 'The end.\n\nP.S. More.'),
    'The canoe is blue.\n\nThe raft is wet.\n\nThe end.\n\nP.S. More.',
    true,
  ],
  [
    'a line, and the space for a signature',
    'markdown',
    BASE.replace('The end.', '\u00a0\n\n\u00a0\n\nThe end.'),
    BASE.replace('green', 'blue'),
    BASE.replace('The end.', '\u00a0\n\n\u00a0\n\nThe end.').replace('green', 'blue'),
    true,
  ],
  [
    'different words of one paragraph',
    'markdown',
    BASE.replace('green.', 'green, and fast.'),
    BASE.replace('The canoe', 'The old canoe'),
    BASE.replace('The canoe is green.', 'The old canoe is green, and fast.'),
    true,
  ],
  [
    'the end of one line',
    'markdown',
    BASE.replace('green.', 'green. Mine floats.'),
    BASE.replace('green.', 'green. Theirs sinks.'),
    BASE.replace('green.', 'green. Mine floats. Theirs sinks.'),
    true,
  ],
  [
    'a line that the other has saved on the way',
    'markdown',
    BASE.replace('green.', 'green. Mine floats.'),
    BASE.replace('green.', 'green. Mine'),
    BASE.replace('green.', 'green. Mine floats.'),
    true,
  ],
  [
    'the same word',
    'markdown',
    BASE.replace('green', 'blue'),
    BASE.replace('green', 'red'),
    BASE.replace('green', 'blue'),
    false,
  ],
  [
    'new paragraphs at one place',
    'markdown',
    `${BASE}\n\nMine.`,
    `${BASE}\n\nTheirs.`,
    `${BASE}\n\nMine.\n\nTheirs.`,
    true,
  ],
  [
    'a paragraph that the other has deleted',
    'markdown',
    BASE.replace('wet', 'wet and cold'),
    BASE.replace('The raft is wet.\n\n', ''),
    BASE.replace('wet', 'wet and cold'),
    true,
  ],
  [
    'different lines of code',
    'code',
    CODE.replace('import a', 'import a, b'),
    CODE.replace('run(b)', 'run(b, 2)'),
    'import a, b\n\nrun(a)\nrun(b, 2)',
    true,
  ],
  [
    'neighbouring lines of code',
    'code',
    CODE.replace('(a)', '(a, 1)'),
    CODE.replace('(b)', '(b, 2)'),
    'import a\n\nrun(a, 1)\nrun(b, 2)',
    true,
  ],
  [
    'the same line of code',
    'code',
    CODE.replace('(b)', '(b, 1)'),
    CODE.replace('(b)', '(b, 2)'),
    CODE.replace('(b)', '(b, 1)'),
    false,
  ],
])('two have changed %s', (_what, format, mine, theirs, text, isWhole) => {
  // The table names no base, so a new row has to be derived from `CODE` if its format is code, and
  // from `BASE` otherwise.
  const base = format === 'code' ? CODE : BASE;
  expect(mergeTexts({ base, mine, theirs }, format)).toEqual({ text, isWhole });
});

test('around a change, code stays in its sentence, link, table and list', () => {
  const base = [
    'Use `npm test` here, see [`npm`](https://example.org).',
    '| `ls` | lists |\n| --- | --- |\n| `cd` | goes |',
    '- First:\n  ```sh\n  a\n\n  b\n  ```\n- Second',
  ].join('\n\n');
  // The additions stand at the two ends, so all that lies between must come back character for
  // character, including the blank line within the fenced code.
  const changed = { mine: `Mine.\n\n${base}`, theirs: `${base}\n\nTheirs.` };
  expect(mergeTexts({ base, ...changed }, 'markdown').text).toBe(`Mine.\n\n${base}\n\nTheirs.`);
});

// With an empty base everything counts as added. The first pair shares four of five words, yet
// both stay, because only a text that has grown out of the other replaces it. In the second pair
// one has, so it stays alone. "Am 14." is split off like a sentence, but is too short to be
// dropped as a repetition.
test.each([
  ['Today was a long day.', 'Today was a warm day.', 'Today was a long day.\n\nToday was a warm day.'],
  ['Today was a long day at sea.', 'Today was a long day', 'Today was a long day at sea.'],
  ['Am 14. Mai kam sie.', 'Am 14. Juni ging er.', 'Am 14. Mai kam sie.\n\nAm 14. Juni ging er.'],
  ['We row.', 'They sail.\n\nAnd sing.', 'We row.\n\nThey sail.\n\nAnd sing.'],
])('on an empty page, %j and %j both stay', (mine, theirs, text) => {
  expect(mergeTexts({ base: '', mine, theirs }, 'markdown')).toEqual({ text, isWhole: true });
});

/**
 * The middle paragraph has two sentences, which gives the cases a border to cut at, one to join
 * across and a sentence to delete beside its neighbour.
 */
const TALE = 'The river is long.\n\nWe saw a boat. Birds sang.\n\nNight fell.';

// In the third case `mine` deletes the whole first paragraph, and the sentence that `theirs` added
// to it takes over its beginning. It therefore stands as a paragraph of its own instead of running
// into the next one.
test.each([
  [
    'writes in a paragraph that the other has cut in two',
    TALE.replace('sang.', 'sang. Seven owls came.'),
    TALE.replace('boat. ', 'boat.\n\n'),
    'The river is long.\n\nWe saw a boat.\n\nBirds sang. Seven owls came.\n\nNight fell.',
  ],
  [
    'writes in a paragraph that the other has joined to the next',
    TALE.replace('fell.', 'fell. It rained.'),
    TALE.replace('sang.\n\n', 'sang. '),
    'The river is long.\n\nWe saw a boat. Birds sang. Night fell. It rained.',
  ],
  [
    'deletes the paragraph in which the other adds a sentence',
    TALE.replace('The river is long.\n\n', ''),
    TALE.replace('long.', 'long. Seven owls came.'),
    'Seven owls came.\n\nWe saw a boat. Birds sang.\n\nNight fell.',
  ],
  [
    'deletes a sentence beside that of the other',
    TALE.replace('We saw a boat. ', ''),
    TALE.replace('boat.', 'boat. Seven owls came.'),
    'The river is long.\n\nSeven owls came. Birds sang.\n\nNight fell.',
  ],
])('every sentence is there once when one %s', (_what, mine, theirs, text) => {
  expect(mergeTexts({ base: TALE, mine, theirs }, 'markdown').text).toBe(text);
});

test('two long texts are merged while the user waits', async () => {
  const lines = Array.from({ length: 5000 }, (_, index) => `Paragraph ${index} tells of ${index % 700}.`);
  // `mine` changes paragraphs 0, 100, 200 and so on, `theirs` 50, 150, 250 and so on. That makes
  // 50 edits each, with 49 untouched paragraphs between neighbouring ones.
  const mine = lines.map((line, index) => (index % 100 ? line : `${line} Mine.`));
  const theirs = lines.map((line, index) => (index % 100 === 50 ? `Theirs. ${line}` : line));
  const [base, own, other] = [lines, mine, theirs].map((all) => all.join('\n\n')) as [string, string, string];
  let text = '';
  const workMs = await measureWorkMs(() => {
    ({ text } = mergeTexts({ base, mine: own, theirs: other }, 'markdown'));
  });
  // Splitting at a word that occurs 50 times gives 51 parts. A merge that is fast because it loses
  // or repeats additions fails here.
  expect([text.split('Mine.').length, text.split('Theirs.').length]).toEqual([51, 51]);
  expect(workMs).toBeLessThan(2000);
});
