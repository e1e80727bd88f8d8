/*
 * Runs the writing files against a real temporary folder, with a test clock that is moved on by
 * hand. A piece is created and typed into, then its own JSON file is compared with the typed lines
 * kept in the folder beside it. Reads and saves each open the files anew, so besides the disk only
 * the clock and what the modules themselves hold pass from one step to the next. Crashes and other
 * computers are imitated by writing to the files directly.
 */
import { appendFile, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { MINUTE_MS } from '#shared/values/durations.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { replaceDraft } from './draft-history.js';
import { openWritingFiles } from './writing-files.js';

const profileDir = await mkdtemp(join(tmpdir(), 'pieces-'));
afterAll(() => rm(profileDir, { recursive: true }));
const clock = createTestClock();
const open = () => openWritingFiles(profileDir, { clock });
/**
 * 62,888 characters, so the limit of 2,000 bytes checked further down cannot be kept once the
 * book's text is written even a single time.
 */
const BOOK = Array.from({ length: 2000 }, (_, index) => `Paragraph ${index} of a long book.`).join('\n\n');

async function createPiece(draft: string) {
  const { id } = await open().writePiece({ ...defaultPiece('blog'), draft });
  const folder = join(profileDir, 'content-writing', 'pieces', id);
  // `isTyped` is what allows `updatePiece` to append a line to typed.jsonl; without it each change
  // would write the whole piece.
  const type = (change: (draft: string) => string) =>
    open().updatePiece(id, (piece) => replaceDraft(piece, change(piece.draft), piece.draft), {
      isTyped: true,
    });
  /** As after the next start. */
  const readDraft = async () => (await open().readPiece(id))!.draft;
  // Goes past typed.jsonl, so it shows the draft without the lines that `readPiece` would apply to
  // it.
  const readOwnFile = async () => JSON.parse(await readFile(`${folder}.json`, 'utf8'));
  return { id, folder, typedPath: join(folder, 'typed.jsonl'), type, readDraft, readOwnFile };
}

test('a book is not written anew for every word, and every word is there after a crash', async () => {
  const { typedPath, type, readDraft, readOwnFile } = await createPiece(BOOK);
  let expected = BOOK;
  const edit = async (change: (draft: string) => string) => {
    expected = change(expected);
    await type(change);
  };
  const middle = BOOK.indexOf('Paragraph 900');
  for (const word of 'Nobody had seen the old boat since the spring of that year'.split(' '))
    await edit((draft) => draft.replace('Paragraph 900', `${word} Paragraph 900`));
  await edit((draft) => draft.replace('boat', 'raft'));
  // This splice starts at 0, before all earlier ones, so `withTyped` has to apply what it has
  // merged so far and begin a new splice.
  await edit((draft) => `# A title 👍🏽\n\n${draft}`);
  // The two skin tones share the first half of their surrogate pair, so the drafts differ in a
  // single UTF-16 unit.
  await edit((draft) => draft.replace('👍🏽', '👍🏻'));
  await edit((draft) => `${draft} The end.`);
  expect(middle).toBeGreaterThan(0);
  expect(await readDraft()).toBe(expected);
  // The clock has not moved yet, so the timer that writes the piece as a whole has not fired.
  expect((await readOwnFile()).draft).toBe(BOOK);
  // Sixteen edits have been saved by now, each as one line.
  expect((await stat(typedPath)).size).toBeLessThan(20 * 100);

  // A save that was cut short is made again, and none is lost for it.
  await appendFile(typedPath, '{"start":0,"end":0,"text":"No');
  await edit((draft) => draft.replace('raft', 'boat'));
  expect(await readDraft()).toBe(expected);

  // A minute is longer than the 20 seconds of rest. The timer's work is not awaited by anyone,
  // hence the polling.
  await clock.advance(MINUTE_MS);
  await expect.poll(async () => (await readOwnFile()).draft).toBe(expected);
  expect(await readOwnFile()).toMatchObject({ title: 'A title 👍🏻' });
});

test('what was typed before the piece was written as a whole is not typed into it once more', async () => {
  const { id, typedPath, type, readDraft } = await createPiece('One');
  await type((draft) => `${draft}, two`);
  const lines = await readFile(typedPath);
  // Not typed, so the piece is written whole with the draft "One, two" and typed.jsonl is removed.
  // Putting the old lines back gives the state between those two steps.
  await open().updatePiece(id, (piece) => {
    piece.targetKeyword = 'numbers';
  });
  // As a crash has left it.
  await writeFile(typedPath, lines);
  // The line's `base` is the hash of "One", which no longer fits the file. Applied all the same,
  // it would give "One, two, two".
  expect(await readDraft()).toBe('One, two');
  // Outdated lines rule out appending: this save writes the whole piece and removes them.
  await type((draft) => `${draft}, three`);
  expect(await readDraft()).toBe('One, two, three');
});

test.each([
  ['rests', () => clock.advance(MINUTE_MS), 'Zero, one'],
  [
    'goes on',
    ({ type }: Awaited<ReturnType<typeof createPiece>>) => type((draft) => `${draft}, three`),
    'Zero, one, three',
  ],
])(
  'words typed here are in the history where another computer has written the piece without them, and one %s',
  async (_, next, expected) => {
    const piece = await createPiece('One');
    const { id, folder, type, readDraft, readOwnFile } = piece;
    await type((draft) => `${draft}, two`);
    // The new draft no longer fits the `base` of the typed line. "One, two" is then known only
    // from the `settling` map in memory, from which `completeHistory` puts it into the history.
    await writeFile(`${folder}.json`, JSON.stringify({ ...(await readOwnFile()), draft: 'Zero, one' }));
    // Resting reaches `completeHistory` through the timer and `settlePiece`, typing on through
    // `updatePiece`.
    await next(piece);
    const readHistory = async () => {
      const files = open();
      return (await files.withHistory((await files.readPiece(id))!, { hasTexts: true })).refinerHistory;
    };
    await expect.poll(readHistory).toMatchObject([{ inputDraft: 'One, two' }]);
    expect(await readDraft()).toBe(expected);
  },
);

test('with a piece goes all that lies beside it', async () => {
  const { id, type } = await createPiece('One, two, three, four');
  await type((draft) => `${draft}, five`);
  await open().updatePiece(id, (piece) => replaceDraft(piece, 'Other'));
  await open().deletePiece(id);
  // The prefix matches both the piece's JSON file and its folder, which are deleted in separate
  // steps.
  const names = await readdir(join(profileDir, 'content-writing', 'pieces'));
  expect(names.filter((name) => name.startsWith(id))).toEqual([]);
});
