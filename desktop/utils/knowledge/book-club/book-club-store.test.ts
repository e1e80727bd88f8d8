/*
 * The tests run the book store against a real temporary folder, mostly with one book, `rose`, and
 * read the results back through the store or straight from its files. They cover what a phone may
 * send twice, late, out of order or malformed, and what must survive a damaged file or a deletion.
 * Where a write is turned down, they tell apart a result with `applied: false`, for what is
 * outdated or deleted, and a thrown error.
 */
import { appendFile, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import * as store from './book-club-store.js';

let root: string;
// The folder starts out empty, without any library, so the first write of each test has to create
// what it needs.
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'books-'));
});
afterEach(() => rm(root, { recursive: true }));

const readBooks = async () => (await store.readIndex(root)).books;
/**
 * Without `seq` the page has no number, which the store accepts.
 */
const addPage = (id: string, seq?: number) => store.appendPageLine(root, 'rose', { id, seq });

test('the newest record of a book stays, in its place', async () => {
  expect(await store.stubCreateBook(root, 'rose', 'mobile-1')).toEqual({ applied: true, existed: false });
  expect(await store.stubCreateBook(root, 'rose', null)).toEqual({ applied: true, existed: true });
  await store.upsertBook(root, { id: 'emma', version: 3 });
  // Version 0 is enough to replace a stub. The book keeps its first place, although `emma` was
  // added before this record came.
  expect(await store.upsertBook(root, { id: 'rose', title: 'The Rose', version: 0 })).toEqual({
    applied: true,
  });
  // An equal version counts as stale, 3 against 3. The whole record is refused, so the title stays
  // `Untitled book`.
  expect(await store.upsertBook(root, { id: 'emma', title: 'Emma', version: 3 })).toEqual({
    applied: false,
    reason: 'stale-version',
  });
  expect(await readBooks()).toMatchObject([
    { id: 'rose', title: 'The Rose', status: 'reading' },
    { id: 'emma', title: 'Untitled book', version: 3 },
  ]);
});

test('a deleted book is gone with all that belongs to it, and stays away', async () => {
  await store.upsertBook(root, { id: 'rose' });
  await addPage('p1', 1);
  for (const page of [1, 2]) await store.savePageImage(root, 'rose', page, 'aaaa');
  // But for a picture that the user has put into a text of their own.
  const address = '/api/fs/raw?filePath=rose%2Fimages%2F2.jpg&amp;projectId=book-club';
  // The address is written as HTML holds it, with `%2F` for the slashes and `&amp;` for the
  // ampersand, and must still be recognised as picture 2. Picture 1 is mentioned nowhere and goes
  // with the book.
  await writeFile(join(root, 'page.html'), `<img src="${address}">`);
  await store.tombstoneBook(root, 'rose');
  // Deleting twice is allowed and leaves a single tombstone, as the index shows below.
  await store.tombstoneBook(root, 'rose');
  expect(await readdir(join(root, 'files/kept-pictures/book-club/rose/images'))).toEqual(['2.jpg']);
  const refusal = { applied: false, reason: 'book-deleted' };
  // No higher version outbids a tombstone: the book stays away until `clearTombstone` is called
  // for its id.
  expect(await store.upsertBook(root, { id: 'rose', version: 9 })).toEqual(refusal);
  expect(await store.stubCreateBook(root, 'rose', null)).toEqual(refusal);
  // It was deleted between the phone's check and its page.
  await expect(addPage('p2', 2)).rejects.toThrow('book-deleted');
  expect(await store.readIndex(root)).toMatchObject({ books: [], tombstones: [{ bookId: 'rose' }] });
  expect(await readdir(join(root, 'book-club'))).toEqual(['books.json']);
  await store.clearTombstone(root, 'rose');
  expect(await store.upsertBook(root, { id: 'rose' })).toEqual({ applied: true });
});

test('a damaged library comes back from the records in its folders', async () => {
  await store.upsertBook(root, { id: 'rose', title: 'The Rose' });
  const path = join(root, 'book-club', 'books.json');
  await writeFile(path, '{"books": [');
  // This write meets the broken index and must not start an empty one in its place, or `rose`
  // would be lost from the library.
  await store.upsertBook(root, { id: 'emma', title: 'Emma' });
  expect(await readBooks()).toMatchObject([{ title: 'The Rose' }, { title: 'Emma' }]);
  // Cuts the file off at the title, as the pattern is case-sensitive and skips the id `emma`. This
  // time a mere read has to bring both books back.
  await writeFile(path, (await readFile(path, 'utf8')).replace(/Emma.*/s, ''));
  expect(await readBooks()).toMatchObject([{ title: 'The Rose' }, { title: 'Emma' }]);
});

test('pages are hidden, never lost, also after a line that was cut short', async () => {
  await addPage('p2', 2);
  // A line without its end, as an interrupted write leaves it. If the next page were simply joined
  // to it, `p1` would become unreadable as well.
  await appendFile(join(root, 'book-club', 'rose', 'pages.jsonl'), '{"id":"p9","se');
  await addPage('p1', 1);
  await addPage('p1-again', 1);
  await addPage('loose');
  // A line with a `pageId` hides that page. It goes by id and not by number: `p1-again` has the
  // same `seq` as `p1` and stays visible.
  await store.appendPageLine(root, 'rose', { id: 'pv_1', pageId: 'p1' });
  await store.savePageImage(root, 'rose', '2', Buffer.from('jpeg').toString('base64'));

  // Three of the four pages are visible. The one without a number comes first, so offset 1 skips
  // `loose` and leaves the pages numbered 1 and 2.
  const { total, pages } = await store.listPages(root, 'rose', { offset: 1 });
  expect(total).toBe(3);
  expect(pages).toMatchObject([
    { id: 'p1-again', voided: false, hasImage: false, imageMtime: 0 },
    { id: 'p2', hasImage: true, imageMtime: expect.any(Number) },
  ]);
  expect((await store.listPages(root, 'rose', { includeVoided: true })).total).toBe(4);
  const scan = await store.scanPages(root, 'rose');
  // Ids come in the order of the file and include hidden pages and the hiding line itself, but not
  // the broken `p9`. For a number used twice, the later page counts.
  expect([...scan.ids]).toEqual(['p2', 'p1', 'p1-again', 'loose', 'pv_1']);
  expect(scan.seqToId.get(1)).toBe('p1-again');
});

test('a discussion grows at its end only, however often its parts are sent', async () => {
  const send = (msgIdx: unknown, ...contents: string[]) =>
    store.appendDiscussionMessages(root, 'rose', 'd1', {
      msgIdx,
      messages: contents.map((content) => ({ content })),
      pageAtStart: 0,
    });
  // Nothing is stored yet, so place 1 would leave a hole at place 0.
  await expect(send(1, 'b')).rejects.toThrow('message-gap');
  expect(await send(0, 'a', 'b', 'c')).toEqual({ applied: true, appended: 3 });
  expect(await send(1, 'b', 'c')).toEqual({ applied: false, reason: 'already-applied' });
  // Place 2 is where the stored `c` stands. One of the two messages is therefore already here, and
  // only `d` is added.
  expect(await send(2, 'c', 'd')).toEqual({ applied: true, appended: 1 });
  await expect(send(-1, 'x')).rejects.toThrow('malformed discussion-append');
  await expect(send(4)).rejects.toThrow('malformed discussion-append');
  const discussion = await store.readDiscussion(root, 'rose', 'd1');
  // Page 0 is a real value and must not turn into null.
  expect(discussion).toMatchObject({ bookId: 'rose', pageAtStart: 0 });
  expect(discussion?.messages.map(({ content }) => content).join('')).toBe('abcd');
});

test('what a phone says in a discussion after it was restored from its backup is kept, once', async () => {
  const send = (msgIdx: number, ...contents: string[]) =>
    store.appendDiscussionMessages(root, 'rose', 'd2', {
      msgIdx,
      messages: contents.map((content) => ({ role: 'user', content })),
    });
  await send(0, 'Who is he?', 'Why did he leave?', 'Where to?');
  // Place 1 is taken by other words. No stored tail matches what is sent, so both messages go to
  // the end, at places 3 and 4.
  await send(1, 'Who is she?', 'Is she his aunt?');
  // The search for a match moves on from place 1 to place 3, where the two stored messages equal
  // the first two sent. Only the third is new, which makes six in all.
  await send(1, 'Who is she?', 'Is she his aunt?', 'Really?');
  const discussion = await store.readDiscussion(root, 'rose', 'd2');
  expect(discussion?.messages.map(({ content }) => content)).toEqual([
    'Who is he?',
    'Why did he leave?',
    'Where to?',
    'Who is she?',
    'Is she his aunt?',
    'Really?',
  ]);
});

test('only a newer state of the story replaces the stored one', async () => {
  expect(await store.applyWorldModel(root, 'rose', { rev: '5' })).toEqual({ applied: true });
  // The text `5` and the number 5 are the same revision, and an equal one is not newer.
  expect(await store.applyWorldModel(root, 'rose', { rev: 5, themes: [] })).toEqual({
    applied: false,
    reason: 'stale-rev',
  });
  await expect(store.applyWorldModel(root, 'rose', { rev: 0 })).rejects.toThrow('missing rev');
});

// Each input is just unusable: 129 characters for an id, a page number that is not whole, a
// picture of which no bytes remain, and a page whose id alone has 262,144 characters.
test.each<[string, () => Promise<unknown>, string]>([
  ['a path as id', () => store.upsertBook(root, { id: '../x' }), 'Invalid book id: "../x"'],
  ['a long id', () => store.tombstoneBook(root, 'a'.repeat(129)), 'Invalid book id'],
  ['a dot', () => store.readDiscussion(root, 'rose', 'a.b'), 'Invalid discussion id: "a.b"'],
  ['page 2.5', () => store.savePageImage(root, 'rose', 2.5, 'AAAA'), 'bad image seq'],
  ['no image', () => store.savePageImage(root, 'rose', 1, '%'), 'empty-image'],
  ['a huge page', () => addPage('x'.repeat(256 * 1024)), 'entry-too-large'],
])('%s is refused for good', async (_name, write, message) => {
  const failure = await write().catch((error: NodeJS.ErrnoException) => error);
  expect(failure).toMatchObject({ message: expect.stringContaining(message) });
  // The phone would send it again and again.
  expect(failure).not.toHaveProperty('code');
  // The refusal must come before anything is written, so not even the library's folder may exist.
  expect(await readdir(root)).toEqual([]);
});

test('the phone is told what has arrived, and gets a book back with its hidden pages', async () => {
  await store.upsertBook(root, { id: 'rose', title: 'The Rose', pagesRead: 2, version: 4 });
  await store.appendPageLine(root, 'rose', { id: 'p3', seq: 3, reflection: { factual: [] }, model: 'm' });
  await store.appendPageLine(root, 'rose', { id: 'p4', seq: 4, reflection: {}, capture: 'private' });
  await store.appendPageLine(root, 'rose', { id: 'p5', seq: 5, reflection: {} });
  await store.appendPageLine(root, 'rose', { id: 'pv_1', pageId: 'p5' });
  await store.applyWorldModel(root, 'rose', { rev: 7 });
  await store.appendDiscussionMessages(root, 'rose', 'd1', { msgIdx: 0, messages: [{ role: 'user' }] });

  // The hidden `p5` is left out of `pageCount`, but its number still counts for `maxSeq`, which is
  // 5 with two visible pages.
  expect((await store.buildDownIndex(root)).books).toMatchObject([
    {
      id: 'rose',
      header: { version: 4, rev: 7, maxSeq: 5 },
      inventory: { pageCount: 2, maxSeq: 5, discussions: { d1: 1 } },
    },
  ]);
  const payload = await store.buildBootstrapPayload(root, 'rose');
  expect(payload?.pages.map(({ id, voided }) => [id, voided])).toEqual([
    ['p3', false],
    ['p4', false],
    ['p5', true],
  ]);
  const dossier = JSON.parse(JSON.stringify(await store.buildExport(root, 'rose')));
  expect(dossier).toMatchObject({ formatVersion: 2, book: { title: 'The Rose', pages_read: 2 } });
  // The export lists the later page first and omits the hidden one. `toEqual` allows no further
  // fields, so `capture` must not appear here, though the stored line keeps it.
  expect(dossier.journal).toEqual([
    { page_number: 4, reflection: {} },
    { page_number: 3, reflection: { factual: [] }, model: 'm' },
  ]);
  expect(await readFile(join(root, 'book-club', 'rose', 'pages.jsonl'), 'utf8')).toContain('private');
});
