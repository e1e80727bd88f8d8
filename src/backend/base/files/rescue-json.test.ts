/*
 * Damages one store in many ways and checks which entries come back. The first test cuts it at
 * every place in three layouts, the next puts holes or a lost quotation mark in it, and the last
 * takes texts without any whole member. Entries are compared together with their list, so one that
 * lands in the wrong list fails too.
 */
import { expect, test } from 'vitest';
import { rescueJson, rescueJsonSync } from './rescue-json.js';

/**
 * Written as JSON, its line break becomes a backslash and an n, so the brace behind it never
 * begins a line as a member would.
 */
const TEXT = 'Say "tea", {milk} [or] \\ sugar: 5,\n  {"id": "x"}, 天😀';
const makeEntry = (id: string) => ({
  id,
  text: TEXT,
  count: 1234,
  tags: ['a', TEXT],
  about: { by: [] },
  note: null,
});
const STORE = {
  version: 12,
  approved: ['a', 'b', 'c'].map(makeEntry),
  pending: [],
  sessions: { 'x"]': makeEntry('d'), y: makeEntry('e') },
  deleted: ['f', 'g'].map(makeEntry),
};
const LIST_NAMES = ['approved', 'pending', 'sessions', 'deleted'];
const LAYOUTS = [
  ['as it is written', (value: unknown) => `${JSON.stringify(value, null, 2)}\n`],
  ['in one line', (value: unknown) => JSON.stringify(value)],
  [
    'by other programs',
    (value: unknown) => `\uFEFF${JSON.stringify(value, null, '\t').replaceAll('\n', '\r\n')}`,
  ],
] as const;

/** All entries with their places, such as "approved a". */
function listEntries(store: unknown): string[] {
  return Object.entries(Object(store)).flatMap(([name, part]) =>
    typeof part === 'object'
      ? Object.values(Object(part)).map((entry) => `${name} ${JSON.stringify(entry)}`)
      : [],
  );
}

test.each(LAYOUTS)('wherever a file %s is cut off, it keeps every whole entry before', (_layout, write) => {
  const text = write(STORE);
  const entries = listEntries(STORE);
  // The note comes last in an entry and is null, so each match ends where an entry is whole; a cut
  // right behind that brace already counts it.
  const ends = Array.from(text.matchAll(/null\s*\}/g), ({ 0: end, index }) => index + end.length);
  expect(ends).toHaveLength(entries.length);
  for (let end = 0; end <= text.length; end += 1) {
    const whole = entries.slice(0, ends.filter((each) => each <= end).length);
    expect(listEntries(rescueJsonSync(text.slice(0, end), LIST_NAMES)), `cut at ${end}`).toEqual(whole);
  }
  expect(rescueJsonSync(text)).toEqual(STORE);
});

const text = JSON.stringify(STORE, null, 2);
const idsIn = (store: unknown) => listEntries(store).map((entry) => entry.replace(/ .*?"id":"(.).*/, ' $1'));

/** Puts zeros there, as a disk does that has lost a part. */
function punch(from: string, to: string): string {
  const [start, end] = [text.indexOf(from), text.indexOf(to)];
  return text.slice(0, start) + '\0'.repeat(end - start) + text.slice(end);
}

// The first hole runs from the id of b into c and takes the opening brace of c along, so both are
// lost. All four list names still stand, so what lies behind the hole is read.
test.each([
  ['within an entry', punch('"b"', '"c"'), 'approved a, sessions d, sessions e, deleted f, deleted g'],
  ['at the beginning', punch('{', '"b"'), 'sessions d, sessions e, deleted f, deleted g'],
  // Nobody can tell that the last one was deleted.
  ['over the end of a list', punch('"b"', '"f"'), 'approved a'],
  [
    'where an entry has lost a quotation mark',
    text.replace('"id": "b"', '"id": "b'),
    'approved a, approved c, sessions d, sessions e, deleted f, deleted g',
  ],
])('a file that is damaged %s keeps the others', async (_place, damaged, kept) => {
  expect(idsIn(await rescueJson(damaged, LIST_NAMES)).join(', ')).toBe(kept);
});

// Here null and 5 are valid JSON but have no members, and the entry in the last text lacks its
// closing brace.
test.each(['', 'null', '5', '"a text"', '<html>', '\0\0\0', ']', '{"a', '[{"a": 1'])(
  'of %j nothing is left',
  (damaged) => {
    expect(rescueJsonSync(damaged)).toBeUndefined();
  },
);
