/*
 * Tests the tools that edit pieces and bios, together with the section replacement that works on
 * plain Markdown text. Most tests seed a profile with JSON files, call tools by name as the model
 * would, and then compare the answer, the stored file and the events. Refusals arrive as answer
 * texts, not as exceptions, so they are matched as strings. `beginTurn` and `converse` both give a
 * function that calls tools; the tests that rewrite after a read keep using the same one.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { openWritingFiles } from '../../../writing/pieces/writing-files.js';
import { openLumoraTools } from '../test-lumora-tools.js';
import { replaceSection } from './replace-section.js';
import { readSection } from './section.js';

const PIECE = 'profile/content-writing/pieces/piece_1.json';
const BIO = 'profile/bios/bio_1.json';

/**
 * The fields of `piece` come last, so a test may override even the id.
 */
const openPiece = (piece: JsonRecord) => openLumoraTools({ [PIECE]: { id: 'piece_1', ...piece } });

test('an edit of a piece keeps the draft before it and all that others have stored', async () => {
  // Twenty entries, so that the checkpoint of the edit would be the twenty-first. The history is
  // still 20 long afterwards, with the checkpoint in front of '0': one old entry has to give way.
  const entries = Array.from({ length: 20 }, (_, index) => ({ ranAt: String(index) }));
  const { beginTurn, readFile, events, profileRoot } = await openPiece({
    draft: 'One and two',
    refinerHistory: entries,
    toneProfileId: 'tp_1',
  });
  // `$&` would stand for the match in a plain `String.replace`; here it must reach the draft
  // literally. The summary is a space and 250 letters, of which 199 remain: a cut to 200
  // characters that still counts the space, which is then trimmed.
  const edit = { pieceId: 'piece_1', find: 'two', replace: '$& three', summary: ` ${'a'.repeat(250)}` };
  // 'One and two' has 11 characters, 'One and $& three' has 16.
  const lengths = { previousDraftLength: 11, newDraftLength: 16 };
  expect(await beginTurn()('find_and_replace_in_piece', edit)).toEqual({
    success: true,
    pieceId: 'piece_1',
    summary: 'a'.repeat(199),
    ...lengths,
    checkpointAdded: true,
  });
  expect(events).toMatchObject([{ type: 'piece-updated', pieceId: 'piece_1', ...lengths }]);
  const files = openWritingFiles(join(profileRoot, 'profile'));
  // The history is read through the writing files, not from the JSON of the piece, and with its
  // texts, as `inputDraft` is compared below.
  const { refinerHistory } = await files.withHistory((await files.readPiece('piece_1'))!, { hasTexts: true });
  expect(await readFile(PIECE)).toMatchObject({
    draft: 'One and $& three',
    toneProfileId: 'tp_1',
    updatedAt: expect.stringMatching(/^2026/),
  });
  expect(refinerHistory).toHaveLength(20);
  expect(refinerHistory.slice(0, 2)).toMatchObject([
    { inputDraft: 'One and two', isCheckpoint: true, sourceTool: 'find_and_replace_in_piece' },
    { ranAt: '0' },
  ]);
});

// The draft is 'a b a' throughout: 'a' occurs twice, 'x' not at all, and replacing the whole by
// itself or by a space is refused as well. An id with '../' must fail by its form, before it can
// become part of a path.
test.each([
  [
    'find_and_replace_in_piece',
    { find: 'a', replace: 'b' },
    'appears 2 times in the current draft (ambiguous)',
  ],
  [
    'find_and_replace_in_piece',
    { find: 'x', replace: 'b' },
    'not found in the current draft. Re-read the piece',
  ],
  ['find_and_replace_in_piece', { find: 'a b a', replace: 'a b a' }, 'identical draft'],
  ['find_and_replace_in_piece', { find: 'a b a', replace: ' ' }, 'empty or invalid draft'],
  ['update_content_piece', { newDraft: '\n' }, 'newDraft is required'],
  ['update_content_piece', { newDraft: 'c', pieceId: 'piece_2' }, 'Piece not found: piece_2'],
  ['update_content_piece', { newDraft: 'c', pieceId: 'piece_../x' }, 'Invalid pieceId'],
  ['replace_section', { heading: '## B', newContent: '' }, 'heading not found'],
])('%s refuses %j and leaves the piece alone', async (name, args, message) => {
  const { beginTurn, readFile, events } = await openPiece({ draft: 'a b a' });
  expect(await beginTurn()(name, { pieceId: 'piece_1', ...args })).toContain(message);
  // `toEqual` is meant strictly here: even a new `updatedAt` would show that a refused edit had
  // written the file.
  expect(await readFile(PIECE)).toEqual({ id: 'piece_1', draft: 'a b a' });
  expect(events).toEqual([]);
});

test('a long draft is read as far as the model can take it', async () => {
  // Exactly 40,000 characters still pass whole; the 40,001 written further down are the first
  // length that is cut.
  const { beginTurn, writeFile } = await openPiece({ draft: 'a'.repeat(40_000), brief: { audience: 'All' } });
  const read = () => beginTurn()('read_content_piece', { pieceId: 'piece_1' });
  const whole = await read();
  expect(whole).toMatchObject({ writingType: 'blog', brief: { audience: 'All' }, finalize: null });
  expect(whole.draft).toHaveLength(40_000);
  await writeFile(PIECE, { draft: 'a'.repeat(40_001), finalizeOutput: { faqs: [1], schema: '{}' } });
  const cut = await read();
  // The notice begins right after the first 40,000 characters and names the full length, so the
  // model can tell that it lacks a part.
  expect(cut.draft.slice(40_000)).toBe(
    '\n\n[…draft truncated for tool-result size; full draft is 40001 chars]',
  );
  expect(cut.finalize).toMatchObject({ faqCount: 1, hasSchema: true, hasFaqSchema: false });
  // Half a JSON document must give a message to the model instead of breaking the call.
  await writeFile(PIECE, '{"draft": "cut sho');
  expect(await read()).toMatch(/^Failed to read piece: /);
});

// The same rule for both kinds: unread is refused, read but changed since is refused, and read as
// it stands is accepted.
test.each([
  ['piece', PIECE, 'read_content_piece', 'update_content_piece'],
  ['bio', BIO, 'read_bio', 'update_bio'],
])('a %s is rewritten only as the model has read it', async (kind, path, read, update) => {
  const { converse, readFile, writeFile } = await openLumoraTools({ [path]: { draft: 'Old' } });
  const call = converse();
  const ids = { [`${kind}Id`]: `${kind}_1` };
  const rewrite = (newDraft: string) => call(update, { ...ids, newDraft });
  expect(await rewrite('New')).toMatch(/^You have not read this/);
  await call(read, ids);
  // Written straight to the file, as a user's edit would be, so no tool notes the new version.
  await writeFile(path, { draft: 'Old, and what the user adds' });
  expect(await rewrite('New')).toMatch(/has been changed since you read it/);
  await call(read, ids);
  expect(await rewrite('New')).toMatchObject({ success: true });
  // No read in between: a successful rewrite makes its own text the known version.
  expect(await rewrite('Newer')).toMatchObject({ success: true });
  expect((await readFile(path)).draft).toBe('Newer');
});

// A section runs to the next heading of the same or a higher level, so '### Part' goes with '## A'
// while '# B' stays. Lines with '#' inside a code fence are no headings, neither as an end nor as
// a target. The level must match, and '## Intro' beside '## Introduction' is refused as ambiguous.
// Empty content leaves the heading and a blank line.
test.each([
  ['## A\n## B\ntext', '## A', 'x', '## A\nx\n## B\ntext'],
  ['## A\nold\n### Part\nold\n# B', '## A', 'x', '## A\nx\n# B'],
  ['text\n## A', '## A', 'x\n', 'text\n## A\nx\n'],
  ['## A\nold\n## B', '## A', '', '## A\n\n## B'],
  ['## A\n```sh\n# install\n```\n## B', '## A', 'x', '## A\nx\n## B'],
  ['### Intro\nold\n## B', '## Intro', 'x', 'not found'],
  ['```sh\n# Intro\n```', '# Intro', 'x', 'not found'],
  ['## Intro\n## Introduction', '## Intro', 'x', 'more than once'],
  ['#A', '#A', 'x', 'must start with 1-6'],
  ['####### A', '####### A', 'x', 'must start with 1-6'],
])('in %j, the section %j becomes %j', (draft, heading, newContent, expected) => {
  // `readSection` is called inside the function, so that its own errors, as for '#A', are caught
  // by `toThrow` as well.
  const replace = () => replaceSection(draft, readSection({ heading, newContent }));
  // Results contain a line break and error messages do not, which tells the two kinds of rows
  // apart.
  if (expected.includes('\n')) expect(replace()).toBe(expected);
  else expect(replace).toThrow(expected);
});

test('an edit of a bio goes into its history', async () => {
  const { beginTurn, readFile, events } = await openLumoraTools({
    [BIO]: {
      id: 'bio_1',
      preset: 'byline',
      draft: '  alpha beta\ngamma  ',
      refinementHistory: [1, 2, 3, 4, 5].map((number) => ({ instruction: String(number), before: 'x' })),
    },
  });
  // One turn for all calls: the read makes the draft known, and the passage edit carries that on
  // to its result, so `update_bio` needs no second read.
  const call = beginTurn();
  await call('read_bio', { bioId: 'bio_1' });
  const edit = { bioId: 'bio_1', find: 'beta', replace: 'delta' };
  expect(await call('find_and_replace_in_bio', edit)).toMatchObject({ summary: '(no summary)' });
  // The 20 characters of the first draft grew by one when 'beta' became 'delta', hence 21. The
  // spaces at both ends count, as they are kept.
  expect(await call('update_bio', { bioId: 'bio_1', newDraft: 'New', summary: 'Shorter' })).toMatchObject({
    previousDraftLength: 21,
    newDraftLength: 3,
  });
  expect(events.map(({ type, tool }) => `${type} ${tool}`)).toEqual([
    'bio-updated find_and_replace_in_bio',
    'bio-updated update_bio',
  ]);
  // Five old entries and two edits make seven; the last five are shown, so '1' and '2' drop out.
  expect(await call('read_bio', { bioId: 'bio_1' })).toMatchObject({
    preset: 'byline',
    draft: 'New',
    draftWordCount: 1,
    recentRefinements: [
      { instruction: '3' },
      { instruction: '4' },
      { instruction: '5' },
      { instruction: '[find_and_replace_in_bio] (no summary provided)' },
      { instruction: '[update_bio] Shorter' },
    ],
  });
  expect((await readFile(BIO)).refinementHistory.at(-1)).toMatchObject({
    id: expect.stringMatching(/^r_\d+_[a-z0-9]{4}$/),
    before: '  alpha delta\ngamma  ',
    after: 'New',
  });
});

// In turn: an edit that would leave nothing, a bio that does not exist, one whose file is cut
// short and is reported as not found, an id with a hyphen, and an id of 80 characters.
test.each([
  ['bio_1', { find: 'a', replace: '' }, 'Refusing to overwrite the bio with empty content.'],
  ['bio_2', { find: 'a', replace: 'b' }, 'Bio not found: bio_2'],
  ['bio_3', { find: 'a', replace: 'b' }, 'Bio not found: bio_3'],
  ['bio_x-y', { find: 'a', replace: 'b' }, 'Invalid bioId'],
  [`bio_${'a'.repeat(76)}`, { find: 'a', replace: 'b' }, 'Invalid bioId'],
])('an edit of %s is refused', async (bioId, args, message) => {
  const { beginTurn } = await openLumoraTools({ [BIO]: { draft: 'a' }, 'profile/bios/bio_3.json': '{"dra' });
  expect(await beginTurn()('find_and_replace_in_bio', { bioId, ...args })).toContain(message);
});
