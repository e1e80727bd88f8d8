import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, ownValue } from '#shared/values/unknown-values.js';
import {
  MAX_ID_LEN,
  scanPages,
  stubCreateBook,
  upsertBook,
} from '../../../knowledge/book-club/book-club-store.js';
import { type Applier, applyEach, RecordConflict, readId, readText } from './apply-each.js';
import { BOOK_ENTRIES, type OpenBook } from './book-entries.js';

const DOMAIN = 'bookclub';

/** The books that are read with the assistant are written on the phone and kept here. */
export function createBookClubApplier({ profileRoot }: { profileRoot: string }): Applier {
  return async function applyBookclub(changes) {
    const { deviceId } = changes.device;
    const sourceDevice = `mobile-${deviceId}`;
    const openBooks = new Map<string, OpenBook>();

    /** Pages may arrive before the record of their book. Each book is read once, however many of its pages come. */
    async function openBook(bookId: string): Promise<OpenBook> {
      const opened = openBooks.get(bookId);
      if (opened) return opened;
      const { applied } = await stubCreateBook(profileRoot, bookId, sourceDevice);
      if (!applied) throw new RecordConflict('book-deleted');
      const book = { profileRoot, bookId, deviceId, scan: await scanPages(profileRoot, bookId) };
      openBooks.set(bookId, book);
      return book;
    }

    async function applyBook(book: unknown): Promise<void> {
      if (!isRecord(book) || !book.id) throw new RecordConflict('malformed-book');
      const result = await upsertBook(profileRoot, { ...book, sourceDevice });
      // An older version is no fault of the phone: a newer one is here already.
      if (!result.applied && result.reason === 'book-deleted') throw new RecordConflict('book-deleted');
    }

    const { count, failures } = await applyEach(changes, {
      domain: DOMAIN,
      async apply({ kind: givenKind, ...entry }) {
        const kind = readText(givenKind);
        if (!kind || !readId(entry.id)) throw new RecordConflict('malformed-entry', { id: undefined });
        if (readId(entry.id).length > MAX_ID_LEN) throw new RecordConflict('id-too-long', { id: undefined });
        if (kind === 'book-upsert') await applyBook(entry.book);
        else await applyPart(kind, entry);
        return true;
      },
    });
    return { applied: count, failures };

    async function applyPart(kind: string, entry: JsonRecord): Promise<void> {
      const part = ownValue(BOOK_ENTRIES, kind);
      if (!part) throw new RecordConflict(`unknown-kind: ${cutText(kind, 24)}`);
      const bookId = readId(entry.bookId);
      if (!bookId || !part.isWhole(entry)) throw new RecordConflict(part.refusal);
      await part.apply(await openBook(bookId), entry);
    }
  };
}
