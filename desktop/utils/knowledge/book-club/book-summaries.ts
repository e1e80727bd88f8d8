/*
 * Builds three views of the stored books from the index, pages, discussions and world model: a
 * short index for comparing, a full payload for one book, and an export in a format of its own.
 * Nothing is written here. The export is made from the payload, so a change to the payload's pages
 * or discussions reaches it too.
 */
import type {
  BookDiscussion,
  BookRecord,
  BookTombstone,
  PageRecord,
  WorldModel,
} from '#shared/notebook/book-club.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { listDiscussions, readDiscussions } from './book-discussions.js';
import { getBook, readIndex } from './book-index.js';
import { scanPages, sortPages } from './book-pages.js';
import { readRev, readWorldModel } from './world-model.js';

/** What the phone compares with its own books, to find what has not arrived here. */
export type BookclubDownIndex = { books: BookIndexEntry[]; tombstones: BookTombstone[] };

export type BookIndexEntry = Pick<
  BookRecord,
  'id' | 'title' | 'author' | 'status' | 'pagesRead' | 'updatedAt'
> & {
  /**
   * Numbers to compare at a glance: the version of the record, the revision of the world model (0
   * where there is none) and the highest page number.
   */
  header: { version: number; rev: number; maxSeq: number };
  /** `discussions` counts the messages of each. */
  inventory: { pageCount: number; maxSeq: number; discussions: Record<string, number> };
};

/** All that a phone needs to go on reading. Hidden pages come along, marked, so that none of them returns. */
export type BookclubBootstrapPayload = {
  book: BookRecord;
  worldModel: WorldModel | null;
  /**
   * Sorted by page number, with pages that have no number first.
   */
  pages: (PageRecord & { voided: boolean })[];
  discussions: BookDiscussion[];
};

/** The user's own copy of what was read and said. */
export type BookExportDossier = {
  formatVersion: 2;
  exported_at: string;
  book: JsonRecord;
  world_state: WorldModel | null;
  /**
   * The reflections on visible pages, highest page number first.
   */
  journal: JsonRecord[];
  discussions: JsonRecord[];
};

export async function buildDownIndex(profileRoot: string): Promise<BookclubDownIndex> {
  const index = await readIndex(profileRoot);
  const books: BookIndexEntry[] = [];
  // Books are taken one after another, so that the page scans of a large library do not all run at
  // once.
  for (const { id, title, author, status, pagesRead, updatedAt, version } of index.books) {
    const { records, voidedPageIds } = await scanPages(profileRoot, id);
    const discussions = await listDiscussions(profileRoot, id);
    // Hidden pages count here but not in `pageCount`: with pages 1, 2, 3 and a marker on 3,
    // `maxSeq` is 3 and `pageCount` is 2. Pages without a usable number count as 0, which is also
    // the result for a book without pages.
    const maxSeq = records.reduce((highest, { seq }) => Math.max(highest, Number(seq) || 0), 0);
    books.push({
      id,
      title,
      author,
      status,
      pagesRead,
      updatedAt,
      header: { version, rev: readRev(await readWorldModel(profileRoot, id)), maxSeq },
      inventory: {
        pageCount: records.filter((page) => !voidedPageIds.has(page.id)).length,
        maxSeq,
        discussions: Object.fromEntries(discussions.map((summary) => [summary.id, summary.messageCount])),
      },
    });
  }
  // Tombstones go along, so the phone can tell a deleted book from one that has not arrived.
  return { books, tombstones: index.tombstones };
}

export async function buildBootstrapPayload(
  profileRoot: string,
  bookId: unknown,
): Promise<BookclubBootstrapPayload | null> {
  // The id is looked up before any of the book's files are read, and an unknown one ends here with
  // null.
  const book = await getBook(profileRoot, bookId);
  if (!book) return null;
  const { records, voidedPageIds } = await scanPages(profileRoot, bookId);
  return {
    book,
    worldModel: await readWorldModel(profileRoot, bookId),
    pages: sortPages(records).map((page) => ({ ...page, voided: voidedPageIds.has(page.id) })),
    discussions: await readDiscussions(profileRoot, bookId),
  };
}

/** Null when there is no such book. Images stay out, and so does what the phone has captured of each page. */
export async function buildExport(profileRoot: string, bookId: unknown): Promise<BookExportDossier | null> {
  const content = await buildBootstrapPayload(profileRoot, bookId);
  if (!content) return null;
  const { book, worldModel, pages, discussions } = content;
  // The fields are picked one by one and renamed, so a new field in a record does not show up in
  // the export until it is added here.
  return {
    formatVersion: 2,
    exported_at: new Date().toISOString(),
    book: {
      title: book.title,
      author: book.author,
      pages_read: book.pagesRead,
      created_at: book.createdAt,
      recognition: book.recognition,
    },
    world_state: worldModel,
    journal: pages
      .filter(({ voided, reflection }) => !voided && reflection)
      .toReversed()
      .map(({ seq, reflection, model, capturedAt }) => ({
        page_number: seq,
        reflection,
        model,
        created_at: capturedAt,
      })),
    discussions: discussions.map(({ id, pageAtStart, startedAt, messages }) => ({
      id,
      page_at_discussion: pageAtStart,
      started_at: startedAt,
      messages,
    })),
  };
}
