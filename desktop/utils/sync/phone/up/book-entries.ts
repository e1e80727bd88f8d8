import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import {
  appendDiscussionMessages,
  appendPageLine,
  applyWorldModel,
  type PageScan,
  savePageImage,
} from '../../../knowledge/book-club/book-club-store.js';
import { RecordConflict } from './apply-each.js';

/** `scan` is kept up to date with every line that is appended. */
export type OpenBook = { profileRoot: string; bookId: string; deviceId: string; scan: PageScan };

type BookEntry = {
  isWhole: (entry: JsonRecord) => boolean;
  /** What the phone is told of an entry that is not. */
  refusal: string;
  apply: (book: OpenBook, entry: JsonRecord) => Promise<unknown>;
};

/** The store tells the markers that hide a page from pages by this beginning of their ids. */
const VOID_PREFIX = 'pv_';

/** What the phone sends of a book, by its kind. */
export const BOOK_ENTRIES: Record<string, BookEntry> = {
  page: {
    isWhole: ({ id, seq }) => Number(seq) > 0 && Number.isFinite(Number(seq)) && !isVoidId(id),
    refusal: 'malformed-page',
    apply: appendPage,
  },
  'page-void': {
    isWhole: ({ id, pageId }) => Boolean(pageId) && isVoidId(id),
    refusal: 'malformed-void',
    apply: voidPage,
  },
  'world-model': {
    isWhole: ({ state }) => isRecord(state),
    refusal: 'malformed-world-model',
    apply: ({ profileRoot, bookId }, { state, rev }) =>
      applyWorldModel(profileRoot, bookId, { ...(state as JsonRecord), ...(rev !== undefined && { rev }) }),
  },
  'page-image': {
    isWhole: ({ seq, dataB64 }) => Number.isInteger(Number(seq)) && Number(seq) > 0 && Boolean(dataB64),
    refusal: 'malformed-image',
    apply: ({ profileRoot, bookId }, { seq, dataB64 }) => savePageImage(profileRoot, bookId, seq, dataB64),
  },
  'discussion-append': {
    isWhole: ({ discussionId }) => Boolean(discussionId),
    refusal: 'malformed-discussion',
    apply: ({ profileRoot, bookId }, { discussionId, ...messages }) =>
      appendDiscussionMessages(profileRoot, bookId, discussionId, messages),
  },
};

async function appendPage({ profileRoot, bookId, deviceId, scan }: OpenBook, page: JsonRecord) {
  if (scan.ids.has(page.id)) return;
  const seq = Number(page.seq);
  const holder = scan.seqToId.get(seq);
  // The phone's history has forked, and the page that is here may have been talked about.
  if (holder !== undefined && !scan.voidedPageIds.has(holder)) {
    throw new RecordConflict('duplicate-seq', { seq });
  }
  await appendPageLine(profileRoot, bookId, { ...page, seq, appliedFrom: deviceId });
  scan.ids.add(page.id);
  scan.seqToId.set(seq, page.id);
}

async function voidPage({ profileRoot, bookId, scan }: OpenBook, marker: JsonRecord) {
  const { id, pageId, voidedAt, reason } = marker;
  if (scan.ids.has(id)) return;
  if (!scan.ids.has(pageId)) throw new RecordConflict('unknown-page');
  await appendPageLine(profileRoot, bookId, {
    id,
    pageId,
    voidedAt: voidedAt || new Date().toISOString(),
    reason: reason || 'retake',
  });
  scan.ids.add(id);
  scan.voidedPageIds.add(pageId);
}

function isVoidId(id: unknown): boolean {
  return String(id).startsWith(VOID_PREFIX);
}
