/*
 * Checks the order that `rankResults` gives and where `pickResults` ends the list. The number of
 * words held decides first, then which word it is, then the rank from type, length and nearness,
 * and last the time. Most records carry the same filler, so that they differ in little but what a
 * test is about.
 */
import { expect, test } from 'vitest';
import { pickResults, rankResults } from './rank-results.js';

/**
 * Carries the contents in `RANKED` that hold it past 100 characters, where shortness costs no
 * rank.
 */
const LONG = 'and nothing else of note was said that day, or at least nobody wrote it down for later.';

/** From best to worst for "tide at the pier". */
const RANKED = [
  { type: 'memo', content: `The tide at the pier ${LONG}` },
  { type: 'chat', content: `The tide at the pier ${LONG}` },
  { type: 'other', content: `The tide at the pier ${LONG}` },
  { type: 'other', content: `On the pier the tide ${LONG}` },
  { type: 'other', content: `Of the pier ${LONG} ${LONG}` },
  { type: 'other', content: 'The pier is of wood.' },
  { type: 'other', content: 'Hello from the pier!' },
];

test('the very words come first, then what holds most of them; short and empty talk comes last', () => {
  // Handed over in reverse, so that the order cannot come from the input. The first three differ
  // by their type alone, which adds 10, 5 and 0. The last two are under 50 characters, which costs
  // 30, and "Hello" costs 25 more.
  expect(rankResults([...RANKED].reverse(), ' Tide at the PIER ')).toEqual(RANKED);
});

test('records of equal rank stay as the server sent them', () => {
  const records = ['b', 'a', 'c'].map((id) => ({ id, type: 'note', content: `An ox ${LONG}` }));
  // Words of two letters yield no pattern here, so the records tie in every comparison and the
  // stable sort leaves them in place.
  expect(rankResults(records, 'of it')).toEqual(records);
});

// For "rain garden" the best hold two words, so two are needed. "garden drainage" holds one and
// gets in only while the list is short; "drainage" holds none and stays out.
test.each([
  ['rain garden', ['both', 'apart'], ['garden drainage']],
  ['rain garden drainage', ['both', 'garden drainage', 'apart'], ['drainage']],
  ['gardens', ['garden drainage', 'apart', 'both'], []],
])(
  'the list of "%s" ends where it gets weak, unless it is short, and rain is not drainage',
  (query, strong, weak) => {
    const talk = (id: string, content: string) => ({ id, type: 'chat', content: `${content} ${LONG}` });
    const records = [
      talk('garden drainage', 'The drainage of the garden'),
      talk('drainage', 'The drainage'),
      talk('apart', 'In the garden we had rain'),
      talk('both', 'A rain garden'),
    ];
    const pick = (found: typeof records, isByWords: boolean) =>
      pickResults(found, query, { isByWords }).map(({ id }) => id);
    expect(pick(records, true)).toEqual([...strong, ...weak]);
    // Ten more that hold each word push the weak ones past the first ten places, where holding
    // some of the words no longer suffices.
    const many = Array.from({ length: 10 }, (_, place) =>
      talk(`more ${place}`, 'A rain garden with drainage'),
    );
    expect(pick([...records, ...many], true)).toHaveLength(strong.length + many.length);
    // Those that were found by their meaning need none of the words.
    expect(pick(records, false)).toHaveLength(records.length);
  },
);

test('a question is answered by the latest that was said of its subject, before what holds its other words', () => {
  const talk = (id: string, content: string) => ({
    id,
    type: 'chat',
    content: `${content} ${LONG}`,
    timestamp: `2026-${id}-01T12:00:00Z`,
  });
  const records = [
    talk('08', 'No benches on the quay'),
    talk('09', 'Pack oars'),
    talk('10', 'Pack tea'),
    talk('11', 'Pack rope'),
    talk('12', 'All benches face the water'),
  ];
  // The stems replace the words of the query; without them "the" and "for" would count as well.
  // Each record holds one stem, and "bench" stands first, so both benches precede all packing,
  // each group with its newest first.
  const found = pickResults(records, 'what to pack for the benches', {
    stems: ['bench', 'pack'],
    isByWords: true,
  });
  expect(found.map(({ id }) => id)).toEqual(['12', '08', '11', '10', '09']);
});

test('what is spelled in another way is found as well', () => {
  const records = ['Hotel Zurich', 'Brief aus Zürich'].map((content) => ({
    type: 'chat',
    content: `${content} ${LONG}`,
  }));
  const many = Array.from({ length: 15 }, () => records).flat();
  // By words alone, a record that holds none is dropped at any place, so missing one spelling
  // would leave 15.
  expect(pickResults(many, 'Zürich', { stems: ['zurich'], isByWords: true })).toHaveLength(30);
});
