/*
 * Keeps the list of a profile's books and of the deleted ones in one JSON file, with a copy of
 * each record in the book's own folder. Changes go through the profile's queue, where they read
 * the index, check it for a tombstone or an older version, and write the result. Reading does not
 * wait for that queue. Pages, images and world models are written through `changeBook`, so they
 * share the order and the check for deletion.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isPhoneId } from '#base/paths/path-names.js';
import type { BookList, BookRecord, BookTombstone } from '#shared/notebook/book-club.js';
import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import { keepShownPictures } from '../../system/images/kept-pictures.js';
import { bookclubRoot, bookDir, changeInOrder, sanitizeId } from './book-folder.js';

/**
 * A refusal that the caller is expected to handle comes back as a value; a malformed id throws
 * instead.
 */
type Refused<Reason extends string> = { applied: false; reason: Reason };

/**
 * Marks a placeholder record, which `upsertBook` replaces whatever its version.
 */
const STUB_STATUS = 'pending-book-record';

/** The whole library, with what was deleted from it. */
export function readIndex(profileRoot: string): Promise<BookList> {
  return openIndex(profileRoot).read();
}

/**
 * Compares strictly, so an id has to be text already: the number 12 does not match a tombstone for
 * "12".
 */
export function isTombstoned(index: Pick<BookList, 'tombstones'>, bookId: unknown): boolean {
  return index.tombstones.some((tombstone) => tombstone.bookId === bookId);
}

export async function getBook(profileRoot: string, bookId: unknown): Promise<BookRecord | null> {
  const { books } = await readIndex(profileRoot);
  return books.find(({ id }) => id === bookId) ?? null;
}

/** The higher version wins, and a record sent twice changes nothing. */
export async function upsertBook(
  profileRoot: string,
  book: JsonRecord,
): Promise<{ applied: true } | Refused<'book-deleted' | 'stale-version'>> {
  const incoming = hydrateBookDefaults(book);
  // Checked before the change is queued, because the id becomes the name of a folder in
  // `writeBook`.
  sanitizeId(incoming.id);
  return changeInOrder(profileRoot, async () => {
    // Read inside the queued change: an index read before it could lack what an earlier change has
    // written, and `writeBook` replaces the whole list.
    const index = await readIndex(profileRoot);
    if (isTombstoned(index, incoming.id)) return { applied: false, reason: 'book-deleted' };
    const place = index.books.findIndex(({ id }) => id === incoming.id);
    // For an unknown book `place` is -1, which gives undefined here, and the record is appended
    // below.
    const stored = index.books[place];
    // With version 3 stored, an incoming 3 or 2 is stale and 4 replaces it. A stub has version 0
    // and is exempt, so that even a real record of version 0 takes its place.
    if (stored && stored.status !== STUB_STATUS && incoming.version <= stored.version) {
      return { applied: false, reason: 'stale-version' };
    }
    const books = stored ? index.books.with(place, incoming) : [...index.books, incoming];
    await writeBook(profileRoot, { ...index, books }, incoming);
    return { applied: true };
  });
}

/** Stands in for a book whose pages arrive before its own record. */
export async function stubCreateBook(
  profileRoot: string,
  bookId: unknown,
  sourceDevice: string | null,
): Promise<{ applied: true; existed: boolean } | Refused<'book-deleted'>> {
  const id = sanitizeId(bookId);
  return changeInOrder(profileRoot, async () => {
    const index = await readIndex(profileRoot);
    if (isTombstoned(index, id)) return { applied: false, reason: 'book-deleted' };
    // A record that is already there stays untouched, be it a real one or an earlier stub.
    if (index.books.some((book) => book.id === id)) return { applied: true, existed: true };
    const stub = hydrateBookDefaults({
      id,
      title: '(awaiting book record)',
      status: STUB_STATUS,
      version: 0,
      sourceDevice,
    });
    await writeBook(profileRoot, { ...index, books: [...index.books, stub] }, stub);
    return { applied: true, existed: false };
  });
}

/** Removes a book with all that belongs to it. What stays tells the phone, and refuses the book from then on. */
export async function tombstoneBook(
  profileRoot: string,
  id: unknown,
): Promise<{ deleted: true; bookId: string }> {
  const bookId = sanitizeId(id);
  // The tombstone is written before the folder goes, so if the removal fails, the book is refused
  // all the same.
  return changeInOrder(profileRoot, async () => {
    const source = bookDir(profileRoot, bookId);
    // Has to come before `rm` below, which takes the pictures away with the folder.
    await keepShownPictures(profileRoot, { projectId: 'book-club', source, prefix: bookId });
    // Book and tombstone change in a single update. A book deleted twice keeps its first tombstone
    // with its first date.
    await openIndex(profileRoot).update((index) => ({
      books: index.books.filter((book) => book.id !== bookId),
      tombstones: isTombstoned(index, bookId)
        ? index.tombstones
        : [...index.tombstones, { bookId, deletedAt: new Date().toISOString() }],
    }));
    await rm(source, { recursive: true, force: true });
    return { deleted: true, bookId };
  });
}

/** Lets a deleted book come back from the phone. */
export async function clearTombstone(profileRoot: string, bookId: unknown): Promise<void> {
  // Only the tombstone goes. The book itself is listed again once its record or a stub for it
  // arrives.
  await changeInOrder(profileRoot, () =>
    openIndex(profileRoot).update(({ books, tombstones }) => ({
      books,
      tombstones: tombstones.filter((tombstone) => tombstone.bookId !== bookId),
    })),
  );
}

/** Changes what belongs to a book, unless it was deleted meanwhile: its folder must not come back. */
export function changeBook<T>(
  profileRoot: string,
  bookId: string,
  change: (folder: string) => Promise<T>,
): Promise<T> {
  // A malformed id throws right here, before anything is queued.
  const folder = bookDir(profileRoot, bookId);
  return changeInOrder(profileRoot, async () => {
    // Asked when the turn comes, so a deletion queued earlier is already visible. A book that the
    // index does not know passes, as only tombstones are looked at.
    if (isTombstoned(await readIndex(profileRoot), bookId)) throw new Error('book-deleted');
    return change(folder);
  });
}

/**
 * Builds a full record from whatever came, both for records from the phone and for those read from
 * disk. Fields not named here are dropped. A version sent as the text "3" is no number and becomes
 * 1, while a numeric 0 stays 0, which the stub relies on.
 */
export function hydrateBookDefaults(book: JsonRecord): BookRecord {
  const now = new Date().toISOString();
  return {
    id: readText(book.id) ?? '',
    title: readText(book.title) ?? 'Untitled book',
    author: readText(book.author) ?? 'Unknown author',
    status: readText(book.status) ?? 'reading',
    version: readNumber(book.version) ?? 1,
    createdAt: readText(book.createdAt) ?? now,
    updatedAt: readText(book.updatedAt) ?? readText(book.createdAt) ?? now,
    pagesRead: readNumber(book.pagesRead) ?? 0,
    recognition: readObject(book.recognition),
    pipeline: readObject(book.pipeline),
    usage: readObject(book.usage) ?? { inputTokens: 0, outputTokens: 0, calls: 0 },
    illustrate: Boolean(book.illustrate),
    imageStyle: readText(book.imageStyle),
    sourceDevice: readText(book.sourceDevice),
    schemaVersion: readNumber(book.schemaVersion) ?? 1,
  };
}

/**
 * Call this only inside a queued change, with an index read in that same change: the update
 * ignores what the file holds by now and puts `index` in its place. The second write renews the
 * copy that `findBookCopies` reads.
 */
async function writeBook(profileRoot: string, index: BookList, book: BookRecord): Promise<void> {
  await openIndex(profileRoot).update(() => index);
  await writeFileAtomic(join(bookDir(profileRoot, book.id), 'book.json'), JSON.stringify(book, null, 2));
}

function openIndex(profileRoot: string) {
  return createJsonFile<BookList>({
    path: join(bookclubRoot(profileRoot), 'books.json'),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a library');
      return {
        books: readBooks(listOf(value.books)),
        // Only this application writes the file, so they are what was put in.
        tombstones: listOf(value.tombstones).filter(isRecord) as BookTombstone[],
      };
    },
    // Tombstones have no copies in the folders, so a list built anew starts without them.
    empty: () => ({ books: findBookCopies(profileRoot), tombstones: [] }),
    // The list takes precedence over the copies, and only ids it lacks are appended: a list of a
    // and b with folders for b and c gives a, b, c.
    complete({ books, tombstones }) {
      const known = new Set(books.map(({ id }) => id));
      const lost = findBookCopies(profileRoot).filter(({ id }) => !known.has(id));
      return { books: [...books, ...lost], tombstones };
    },
  });
}

/**
 * Ids are checked after the defaults are filled in, when each is text; entries without a valid one
 * are left out.
 */
function readBooks(values: unknown[]): BookRecord[] {
  return values
    .filter(isRecord)
    .map(hydrateBookDefaults)
    .filter(({ id }) => isPhoneId(id));
}

/** Each book's folder holds a copy of its record, which brings the library back when the list is lost or damaged. */
function findBookCopies(profileRoot: string): BookRecord[] {
  // Reads synchronously, because `empty` and `complete` above return plain values and no promises.
  try {
    const root = bookclubRoot(profileRoot);
    const copies = readdirSync(root).flatMap((folder) => {
      try {
        return [parseJson(readFileSync(join(root, folder, 'book.json'), 'utf8'))];
      } catch {
        // A folder whose copy is absent or unreadable is skipped, so that it does not cost the
        // other books.
        return [];
      }
    });
    return readBooks(copies);
  } catch {
    // A profile without any book has no such folder.
    return [];
  }
}

/**
 * Empty text and other falsy values count as missing, so the defaults apply to them too.
 */
function readText(value: unknown): string | null {
  return value ? String(value) : null;
}

function readNumber(value: unknown): number | null {
  return typeof value === 'number' ? value : null;
}

function readObject(value: unknown): JsonRecord | null {
  return isRecord(value) ? value : null;
}
