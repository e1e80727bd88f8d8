/*
 * Serves the Book Club library of the current profile: reading lists, books, pages, pictures,
 * discussions and an export, and deleting a book. Each handler finds the profile root, asks the
 * store and sends what it gets as JSON, a picture or a download. A Refusal thrown on the way
 * carries its own status and text, while other failures get the answer that the route's onFailure
 * was given.
 */
import { Router } from 'express';
import type {
  BookAnswer,
  BookDeleted,
  BookDiscussion,
  BookGlances,
  BookList,
  BookRecord,
  DiscussionList,
  PageList,
} from '#shared/notebook/book-club.js';
import type { RouteContext } from '../server/route-context.js';
import * as books from '../utils/knowledge/book-club/book-club-store.js';
import { sendAttachment } from '../utils/system/http/attachment.js';
import { onFailure, Refusal } from '../utils/system/http/refusal.js';
import { sendFile } from '../utils/system/http/send-file.js';
import { requireProfileRoot } from '../utils/system/profiles/profile-root.js';

const DEFAULT_PAGES = 100;
const MAX_PAGES = 500;

type BookClubContext = Pick<RouteContext, 'resolvedPaths' | 'recordChange'>;

/** Shows the books that the user reads on the phone. All that can be changed here is to delete one. */
export function createBookclubRoutes({ resolvedPaths, recordChange }: BookClubContext) {
  const router = Router();
  // Created once for the router and not for each request, so whatever it keeps between calls is
  // shared by all of them.
  const readGlances = books.createBookGlances();
  // A function, so that the root is looked up within each request. A throw there then fails that
  // request and not the building of the router.
  const getRoot = () => requireProfileRoot(resolvedPaths);

  /** Whatever goes wrong, these routes have one answer. */
  const refusing = onFailure({ status: 400, error: 'Invalid request.' });
  const refusingId = onFailure({ status: 400, error: 'Invalid book id.' });

  // Gives the book or ends the request with a 404. The id goes through sanitizeId first, so a
  // malformed one such as "a.b" fails before the store is asked and gets the 400 of the route.
  async function requireBook(id: string): Promise<BookRecord> {
    const book = await books.getBook(getRoot(), books.sanitizeId(id));
    if (!book) throw new Refusal(404, 'Book not found');
    return book;
  }

  router.get(
    '/bookclub/books',
    onFailure({ error: 'Failed to read the Book Club library.' }),
    async (_req, res) => {
      res.json((await books.readIndex(getRoot())) satisfies BookList);
    },
  );

  router.get(
    '/bookclub/glances',
    onFailure({ error: 'Failed to read the Book Club library.' }),
    async (_req, res) => {
      res.json((await readGlances(getRoot())) satisfies BookGlances);
    },
  );

  router.get('/bookclub/books/:id', refusingId, async ({ params: { id } }, res) => {
    const book = await requireBook(id);
    // May be null: a book without a world model is still a full answer.
    const worldModel = await books.readWorldModel(getRoot(), id);
    res.json({ book, worldModel } satisfies BookAnswer);
  });

  router.get('/bookclub/books/:id/pages', refusing, async ({ params: { id }, query }, res) => {
    // Called only for its refusals: the record is not used, but an unknown book must answer 404
    // here.
    await requireBook(id);
    // The limit ends up between 1 and 500: 900 becomes 500 and -3 becomes 1. A missing, unreadable
    // or zero limit reads as 0 and so becomes 100. A negative offset starts at the first page.
    const pages = await books.listPages(getRoot(), id, {
      offset: Math.max(0, readInteger(query.offset)),
      limit: Math.min(Math.max(1, readInteger(query.limit) || DEFAULT_PAGES), MAX_PAGES),
      includeVoided: query.includeVoided === '1' || query.includeVoided === 'true',
    });
    res.json(pages satisfies PageList);
  });

  router.get('/bookclub/books/:id/pages/:seq/image', refusing, async ({ params }, res) => {
    const id = books.sanitizeId(params.id);
    const seq = readInteger(params.seq);
    // Page numbers start at 1, and text without a leading number reads as 0, so this one check
    // refuses both.
    if (seq <= 0) throw new Refusal(400, 'Bad page number');
    // The book itself is not looked up, so an unknown book and a page without a picture get the
    // same 404.
    if (!(await books.hasPageImage(getRoot(), id, seq))) {
      throw new Refusal(404, 'No image for this page');
    }
    // Set before the file is sent, since headers cannot change once the body has begun. The type
    // is fixed whatever the stored bytes are, and nosniff keeps browsers from guessing another.
    res.set({ 'Content-Type': 'image/jpeg', 'X-Content-Type-Options': 'nosniff' });
    await sendFile(res, books.pageImagePath(getRoot(), id, seq));
  });

  router.get('/bookclub/books/:id/discussions', refusing, async ({ params: { id } }, res) => {
    await requireBook(id);
    const discussions = await books.listDiscussions(getRoot(), id);
    res.json({ discussions } satisfies DiscussionList);
  });

  router.get('/bookclub/books/:id/discussions/:discussionId', refusing, async ({ params }, res) => {
    const discussion = await books.readDiscussion(getRoot(), params.id, params.discussionId);
    if (!discussion) throw new Refusal(404, 'Discussion not found');
    res.json(discussion satisfies BookDiscussion);
  });

  router.get('/bookclub/books/:id/export', refusing, async ({ params: { id } }, res) => {
    const { title } = await requireBook(id);
    // Each run of characters other than letters, marks and digits becomes one hyphen, so at most
    // one is left to cut at either end: "The Name of the Rose!" turns into "the-name-of-the-rose-"
    // and then "the-name-of-the-rose". A title of nothing but signs leaves an empty name, and
    // "book" takes its place below.
    const name = title
      .toLowerCase()
      .replaceAll(/[^\p{L}\p{M}\p{N}]+/gu, '-')
      .replaceAll(/^-|-$/g, '');
    const dossier = JSON.stringify(await books.buildExport(getRoot(), id));
    sendAttachment(
      res,
      `${name || 'book'}-book-club-export.json`,
      'application/json; charset=utf-8',
      dossier,
    );
  });

  router.delete('/bookclub/books/:id', refusingId, async ({ params }, res) => {
    const id = books.sanitizeId(params.id);
    // Read before the deletion, because the note below wants the title. If no book is found, the
    // id stands in for it.
    const book = await books.getBook(getRoot(), id);
    const deleted = await books.tombstoneBook(getRoot(), id);
    // Reached only when the deletion has not thrown, so a failed one leaves no note.
    recordChange('bookclub', `Deleted book "${book?.title ?? id}" (tombstoned for sync)`);
    res.json(deleted satisfies BookDeleted);
  });

  return router;
}

/** The whole number that a text begins with, or 0. */
function readInteger(value: unknown): number {
  // Parsing stops at the first character that does not fit: "12abc" gives 12 and "2.9" gives 2. A
  // missing value becomes the text "undefined", which is not a number and so gives 0.
  return Number.parseInt(String(value), 10) || 0;
}
