import type { JsonRecord } from '../values/unknown-values.js';

// Books that the user reads with the assistant. The phone companion writes all of it; here it is kept and shown. What the
// phone may add to a record stays in it, so most of them are open.

export type BookRecord = {
  id: string;
  title: string;
  author: string;
  /** Pages may arrive before the book's own record; it is "pending-book-record" until then. */
  status: string;
  /** Counts up with each change on the phone. */
  version: number;
  /** ISO 8601, like every time here. */
  createdAt: string;
  updatedAt: string;
  pagesRead: number;
  /** Whether the assistant knew the work when the reading began. */
  recognition: JsonRecord | null;
  /** The phone's choice of models. */
  pipeline: JsonRecord | null;
  usage: JsonRecord;
  illustrate: boolean;
  imageStyle: string | null;
  sourceDevice: string | null;
  schemaVersion: number;
};

/** Tells the phone to send no more of a book that was deleted here. */
export type BookTombstone = { bookId: string; deletedAt: string };

export type PageRecord = JsonRecord & {
  id: string;
  /** The page's number in the book. */
  seq?: number;
  reflection?: JsonRecord;
  model?: string;
  servedBy?: string;
  capturedAt?: string;
  appliedFrom?: string;
};

/** Pages are never removed: a marker hides the one that it names. */
export type PageVoidMarker = { id: string; pageId: string; voidedAt: string; reason: string };

export type ListedPage = PageRecord & {
  voided: boolean;
  hasImage: boolean;
  /** In milliseconds since 1970, or 0. Belongs into the image's address, so that a new image is fetched. */
  imageMtime: number;
};

/** What the story is about so far. */
export type WorldModel = JsonRecord & { rev?: unknown };

export type BookDiscussion = {
  id: string;
  bookId: string;
  startedAt: string;
  pageAtStart: number | null;
  /** `role` is "user" for the reader. */
  messages: JsonRecord[];
};

export type DiscussionSummary = {
  id: string;
  startedAt: string | null;
  pageAtStart: number | null;
  messageCount: number;
};

// The answers of the routes under `/api/bookclub/books`.

export type BookList = { books: BookRecord[]; tombstones: BookTombstone[] };
export type BookAnswer = { book: BookRecord; worldModel: WorldModel | null };
export type PageList = { total: number; pages: ListedPage[] };
export type DiscussionList = { discussions: DiscussionSummary[] };
export type BookDeleted = { deleted: true; bookId: string };

/** What the shelf shows of a book's pages. */
export type BookGlance = {
  latest?: PageRecord;
  /** The latest page with a picture. */
  pictured?: Required<Pick<ListedPage, 'seq' | 'imageMtime'>>;
};

/** `GET /api/bookclub/glances`, by the books' ids. */
export type BookGlances = Record<string, BookGlance>;
