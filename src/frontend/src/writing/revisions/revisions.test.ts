/*
 * Checks that comparing and merging drafts loses no text. Most tests build hunks from two drafts
 * and look at the changes, at the marked lines made of them, or at the text that results from
 * accepting and rejecting. The later ones merge a revision with what was typed meanwhile. Seeded
 * texts and a plain table diff at the end check the faster diff, and the same seed gives the same
 * texts again.
 */
import { expect, test } from 'vitest';
import { toMarkedLines } from '../compare/marked-lines.js';
import { splitSections } from '../compare/sections.js';
import { applyHunkDecisions, buildDiffHunks, compareDrafts, hunkId } from './diff-hunks.js';
import { diffWords, tokenizeWords } from './diff-words.js';
import { mergeRevision } from './merge-revision.js';

/**
 * Takes the id from hunkId itself, so it cannot notice when the hashing changes. The id written
 * out for "cat" and "dog" below does that.
 */
const change = (original: string, revised: string) => ({
  type: 'change',
  id: hunkId(original, revised),
  original,
  revised,
});

// The number in an unchanged id is the place of its operation: "the " is 0, "cat" and "dog" take 1
// and 2, so " sat" is u-3. In "big red" the space between two changes joins them into one.
test.each([
  ['', '', []],
  ['same', 'same', [{ type: 'unchanged', id: 'u-0', text: 'same' }]],
  [
    'the cat sat',
    'the dog sat',
    [
      { type: 'unchanged', id: 'u-0', text: 'the ' },
      { type: 'change', id: 'c-m7mm73', original: 'cat', revised: 'dog' },
      { type: 'unchanged', id: 'u-3', text: ' sat' },
    ],
  ],
  [
    'big red car',
    'small blue car',
    [change('big red', 'small blue'), { type: 'unchanged', id: 'u-5', text: ' car' }],
  ],
  ['One', 'One two', [{ type: 'unchanged', id: 'u-0', text: 'One' }, change('', ' two')]],
  ['naïve', 'naïf', [{ type: 'unchanged', id: 'u-0', text: 'naï' }, change('ve', 'f')]],
  ['café', 'cafe', [change('café', 'cafe')]],
  ['👍🏽', '👍🏻', [change('👍🏽', '👍🏻')]],
  ['🇩🇪😀', '🇩🇰😃', [change('🇩🇪😀', '🇩🇰😃')]],
])('the changes from %j to %j', (current, revised, hunks) => {
  expect(buildDiffHunks(current, revised)).toEqual(hunks);
});

test('the small memory gives what the whole table gives', () => {
  for (let seed = 1; seed < 200; seed++) {
    const [current, revised] = [randomText(seed), randomText(seed * 7919)];
    expect(diffWords(current, revised)).toEqual(diffByTable(current, revised));
    const hunks = buildDiffHunks(current, revised);
    // Unchanged hunks get a decision too, which has no effect, as their text is taken before
    // decisions are looked up.
    const rejected = Object.fromEntries(hunks.map(({ id }) => [id, 'rejected' as const]));
    // The two ends of the scale: nothing decided gives the revised text, everything rejected the
    // current one.
    expect([applyHunkDecisions(hunks, {}), applyHunkDecisions(hunks, rejected)]).toEqual([revised, current]);
  }
});

test('what stays is left alone, and what has little in common is one change', () => {
  const revised = '# A crane\n\n- It became a bench.\n\nWe asked for an arm.\n\nNobody sat there for weeks.';
  const current = '# A crane\n\nWe asked for one arm.\n\nThe port sold the rest of it.';
  const hunks = compareDrafts(current, revised);
  // The last pair shares no word, only spaces and the full stop. That is below 0.4 of the longer
  // text's 29 characters, so it becomes one change, whereas "one" and "an" stand in a sentence
  // that is mostly kept.
  expect(hunks.filter(({ type }) => type === 'change')).toEqual([
    change('', '- It became a bench.\n\n'),
    change('one', 'an'),
    change('The port sold the rest of it.', 'Nobody sat there for weeks.'),
  ]);
  const rejected = Object.fromEntries(hunks.map(({ id }) => [id, 'rejected' as const]));
  expect([applyHunkDecisions(hunks, {}), applyHunkDecisions(hunks, rejected)]).toEqual([revised, current]);
});

// Each row names a word and its replacement, and the German one also a price. "1.750,00" must
// change as one figure. Korean changes the word with its ending, Japanese only the single
// character.
test.each([
  ['Das Dach des größeren Hauses kostet im Jahr 1.750,00 €.', ['größeren', 'großen', '1.750,00', '1.690,50']],
  ['Наш новий міст відкриють для всіх у березні.', ['березні', 'травні']],
  ['새로운 다리는 내년 봄에 섬까지 열립니다.', ['봄에', '가을에']],
  ['新しい橋は来年の三月に開通します。', ['三', '四']],
])('of %j, words and figures are changed as a whole', (current, [was = '', is = '', ...price]) => {
  const revised = current.replace(was, is).replace(price[0] ?? '', price[1] ?? '');
  const changes = compareDrafts(current, revised).filter(({ type }) => type === 'change');
  expect(changes).toEqual([change(was, is), ...(price.length ? [change(price[0]!, price[1]!)] : [])]);
});

test('a link is changed as a whole, and read without its signs', () => {
  const link = '[Hafen](https://a.org/b_(c))';
  const hunks = compareDrafts(
    'Der Hafen dort ist heute sehr alt und schön.',
    `Der ${link} dort ist heute alt und schön.`,
  );
  // Old and new stand side by side: "Hafen" comes twice, once as the plain word and once as the
  // link without its signs.
  const lines = toMarkedLines(hunks).map(({ parts }) => parts.map(({ text }) => text));
  expect(lines).toEqual([['Der ', 'Hafen', 'Hafen', ' dort ist heute', ' sehr', ' alt und schön.']]);
});

test('formulas and code keep their signs, and bold words lose theirs, also where a change stands in them', () => {
  const hunks = buildDiffHunks('Here $a \\, b_1$ **is my `a**b`**', 'Here $a \\, c_1$ **is _your_ `a**b`**');
  const [line] = toMarkedLines(hunks);
  // Drops only the parts that were removed. Unchanged parts have no `change`, and undefined passes
  // the comparison.
  const revised = line!.parts.filter(({ change }) => change?.isNew !== false).map(({ text }) => text);
  expect(revised.join('')).toBe('Here $a \\, c_1$ is your a**b');
});

test('numbers stay in their lists, and tags that only form words are not seen', () => {
  const draft = '1. 40 m<sup>2</sup> of <u>roof</u>\n   - `<u>`\n\n| Old<br>wood |';
  const lines = toMarkedLines(buildDiffHunks(draft, draft.replace('Old', 'New')));
  const shown = lines.map(({ look, depth, parts }) => [look, depth, parts.map(({ text }) => text).join('')]);
  // "OldNew" is the removed word followed by the added one, and the line break tag reads as a
  // space. The tag within code stays visible.
  expect(shown).toEqual([
    ['text', 1, '1. 40 m² of roof'],
    ['item', 2, '<u>'],
    ['text', 0, '| OldNew wood |'],
  ]);
});

test('of two equal changes, each is decided on by itself', () => {
  for (const compare of [buildDiffHunks, compareDrafts]) {
    const hunks = compare(
      'The red boat and the red raft lie here.',
      'The old boat and the old raft lie here.',
    );
    // Both changes turn "red" into "old" and so have the same hash. Only the suffix of the second
    // keeps this decision from reaching it, and being undecided it counts as accepted.
    const [first] = hunks.filter(({ type }) => type === 'change');
    expect(applyHunkDecisions(hunks, { [first!.id]: 'rejected' })).toBe(
      'The red boat and the old raft lie here.',
    );
  }
});

test('of a book, one sees what has changed, and the rest on demand', () => {
  const paragraphs = Array.from({ length: 1400 }, (_, index) => `Paragraph ${index} tells of ${index % 70}.`);
  const current = paragraphs.join('\n\n');
  // Changes paragraphs 50, 150 and so on up to 1350, which makes the 14 lines expected below.
  const revised = paragraphs
    .map((text, index) => (index % 100 === 50 ? `${text} Anna came.` : text))
    .join('\n\n');
  const hunks = compareDrafts(current, revised);
  const sections = splitSections(hunks);
  // Folded sections are skipped here but included in the last check, which shows that folding
  // loses no text.
  const shown = sections.flatMap((section) => (section.foldedCount > 0 ? [] : toMarkedLines(section.hunks)));
  expect(shown.filter(({ parts }) => parts.some(({ change }) => change))).toHaveLength(14);
  expect(shown.length).toBeLessThan(100);
  expect(
    applyHunkDecisions(
      sections.flatMap((section) => section.hunks),
      {},
    ),
  ).toBe(revised);
});

test('two long drafts are compared while the user waits', () => {
  const words = Array.from({ length: 6000 }, (_, index) => `word${index % 900}`);
  // Every tenth word is replaced, 600 in all. Each change is followed by an unchanged stretch,
  // which makes about 1200 hunks.
  const revised = words.map((word, index) => (index % 10 ? word : 'new'));
  expect(buildDiffHunks(words.join(' '), revised.join(' ')).length).toBeGreaterThan(1000);
});

const BASE = '# Title\n\nFirst things come first.\n\nThe second part is long.\n\nThe end of it all.';
const REVISED =
  '# A better title\n\nFirst things first.\n\nThe second part was long.\n\nA new part.\n\nThe end of all.';

// Each row holds what the author has now and what should come out, always with the same BASE and
// REVISED. Where too little of either is left in the current text, the revision comes back as it
// is.
test.each([
  ['nothing was written', BASE, REVISED],
  [
    'a sentence was added to a revised paragraph',
    BASE.replace('long.', 'long. I add this.'),
    REVISED.replace('was long.', 'was long. I add this.'),
  ],
  [
    'a paragraph was added',
    BASE.replace('\n\nThe end', '\n\nWholly new words of mine.\n\nThe end'),
    REVISED.replace('\n\nA new part', '\n\nWholly new words of mine.\n\nA new part'),
  ],
  [
    'another title was found',
    BASE.replace('Title', 'My own title'),
    REVISED.replace('A better title', 'My own title'),
  ],
  ['the text went on', `${BASE}\n\nP.S. More.`, `${REVISED}\n\nP.S. More.`],
  [
    'a paragraph was deleted',
    BASE.replace('\n\nThe second part is long.', ''),
    REVISED.replace('\n\nThe second part was long.', ''),
  ],
  [
    'it was applied in part, and that part was changed',
    BASE.replace('\n\nThe end', '\n\nA new part of mine.\n\nThe end'),
    REVISED.replace('A new part.', 'A new part of mine.'),
  ],
  ['another draft was written', 'Nothing of that remained, and this one says so.', REVISED],
  ['it was applied already, and the text went on', `${REVISED} Yes.\n\nMore.`, `${REVISED} Yes.\n\nMore.`],
])('while a revision waits, %s', (_what, current, merged) => {
  expect(mergeRevision(BASE, current, REVISED)).toBe(merged);
});

test('every sentence typed meanwhile is there once', () => {
  const base = Array.from(
    { length: 12 },
    (_, index) => `Paragraph ${index} tells of ${'abcdefghijkl'[index]}x.`,
  );
  for (let seed = 1; seed < 300; seed++) {
    const [current, revised] = [[...base], [...base]];
    const typed = [`Typed one ${seed}.`, `Typed two ${seed}.`, `Typed three ${seed}.`];
    typed.forEach((sentence, index) => {
      // Spreads the three sentences over the paragraphs, differently for each seed.
      const place = (seed * (index + 3)) % current.length;
      // Of three consecutive numbers exactly one is divisible by 3, so one sentence becomes a
      // paragraph of its own and two are added to existing ones.
      if ((seed + index) % 3) current[place] += ` ${sentence}`;
      else current.splice(place, 0, sentence);
    });
    // Replaces up to three paragraphs by one to three new ones. Seed 5 takes out paragraph 5 and
    // puts in "And more."
    revised.splice(seed % 12, seed % 4, ...['Rewritten a x.', 'Something new.', 'And more.'].slice(seed % 3));
    const merged = mergeRevision(...([base, current, revised].map((all) => all.join('\n\n')) as Texts));
    // Splitting at a sentence that occurs once gives two pieces. Three would mean it was doubled,
    // one that it was lost.
    for (const sentence of typed) expect(merged.split(sentence)).toHaveLength(2);
  }
});

/**
 * The tuple lets the mapped array be spread into three parameters.
 */
type Texts = [string, string, string];

/**
 * Gives up to 13 characters from a very small set, so that two texts often share tokens and ties
 * are frequent. The product stays below 2^53 and is therefore exact.
 */
function randomText(seed: number): string {
  let state = seed;
  const next = () => {
    state = (state * 48271) % 2147483647;
    return state;
  };
  return Array.from({ length: next() % 14 }, () => 'a b.c \né'[next() % 8]).join('');
}

/** As in textbooks. */
function diffByTable(current: string, revised: string) {
  // Uses the tokenizer of diffWords, as the results can only agree on equal tokens.
  const [a, b] = [tokenizeWords(current), tokenizeWords(revised)];
  // Cell [i][j] holds how many tokens the first i of `a` and the first j of `b` have in common, in
  // order. Row and column 0 stay 0.
  const table = Array.from({ length: a.length + 1 }, () => Array<number>(b.length + 1).fill(0));
  for (let i = 1; i <= a.length; i++) {
    for (let j = 1; j <= b.length; j++) {
      table[i]![j] =
        a[i - 1] === b[j - 1] ? table[i - 1]![j - 1]! + 1 : Math.max(table[i - 1]![j]!, table[i]![j - 1]!);
    }
  }
  const steps: { value: string; kind: string }[] = [];
  let [i, j] = [a.length, b.length];
  // Walks back from the end. On a tie the removal is taken first and so ends up behind the
  // addition: "cat" to "dog" gives "dog" added, then "cat" removed. diffWords must break ties the
  // same way.
  while (i > 0 && j > 0) {
    if (a[i - 1] === b[j - 1]) {
      steps.unshift({ value: a[--i]!, kind: '' });
      j--;
    } else if (table[i - 1]![j]! >= table[i]![j - 1]!) steps.unshift({ value: a[--i]!, kind: 'removed' });
    else steps.unshift({ value: b[--j]!, kind: 'added' });
  }
  while (i > 0) steps.unshift({ value: a[--i]!, kind: 'removed' });
  while (j > 0) steps.unshift({ value: b[--j]!, kind: 'added' });
  // Joins neighbours of one kind, as diffWords does.
  const merged: typeof steps = [];
  for (const step of steps) {
    const last = merged.at(-1);
    if (last?.kind === step.kind) last.value += step.value;
    else merged.push(step);
  }
  return merged.map(({ value, kind }) => ({ value, ...(kind && { [kind]: true }) }));
}
