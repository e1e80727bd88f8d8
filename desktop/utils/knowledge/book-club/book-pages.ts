import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { ListedPage, PageList, PageRecord } from '#shared/notebook/book-club.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { bookDir, sanitizeId } from './book-folder.js';
import { changeBook } from './book-index.js';
import { imageSeqs, pageImagePath } from './page-images.js';

/** Ids are the phone's own values, to be compared with those that it sends. */
export type PageScan = {
  /** Of pages and of the markers that hide some. */
  ids: Set<unknown>;
  voidedPageIds: Set<unknown>;
  /** The page that came last with this number, hidden or not. */
  seqToId: Map<number, unknown>;
  /** In the order in which they came, with the hidden ones. */
  records: PageRecord[];
};

type ListOptions = { offset?: number; limit?: number; includeVoided?: boolean };

export const PAGES_FILE = 'pages.jsonl';
const MAX_LINE_BYTES = 256 * 1024;

/** Reads all pages of a book. Whoever writes several keeps the scan up to date in place of scanning again. */
export async function scanPages(profileRoot: string, bookId: unknown): Promise<PageScan> {
  const scan: PageScan = { ids: new Set(), voidedPageIds: new Set(), seqToId: new Map(), records: [] };
  const text = await readPagesFile(profileRoot, bookId);
  const slices = createWorkSlices();
  for (const line of text.split('\n')) {
    if (slices.isOver()) await slices.next();
    for (const entry of parseJsonLines(line)) {
      if (isRecord(entry) && entry.id) noteEntry(scan, entry);
    }
  }
  return scan;
}

/** Nobody looks here whether the book has the page already: a page is hidden by a marker, never changed. */
export async function appendPageLine(profileRoot: string, bookId: unknown, entry: JsonRecord): Promise<void> {
  const id = sanitizeId(bookId);
  if (Buffer.byteLength(JSON.stringify(entry)) > MAX_LINE_BYTES) throw new Error('entry-too-large');
  await changeBook(profileRoot, id, (folder) =>
    appendJsonLines(join(folder, PAGES_FILE), [entry], { isFlushed: true }),
  );
}

export async function listPages(
  profileRoot: string,
  bookId: unknown,
  { offset = 0, limit = 100, includeVoided = false }: ListOptions = {},
): Promise<PageList> {
  const { records, voidedPageIds } = await scanPages(profileRoot, bookId);
  const seqsWithImage = new Set(await imageSeqs(profileRoot, bookId));
  const pages = sortPages(records)
    .map((page) => ({ ...page, voided: voidedPageIds.has(page.id) }))
    .filter(({ voided }) => includeVoided || !voided);
  return {
    total: pages.length,
    pages: await Promise.all(pages.slice(offset, offset + limit).map(describeImage)),
  };

  async function describeImage(page: PageRecord & { voided: boolean }): Promise<ListedPage> {
    const hasImage = seqsWithImage.has(Number(page.seq));
    return {
      ...page,
      hasImage,
      imageMtime: hasImage ? await readTime(pageImagePath(profileRoot, bookId, Number(page.seq))) : 0,
    };
  }
}

/** By their numbers; pages without one come first. */
export function sortPages(pages: PageRecord[]): PageRecord[] {
  return pages.toSorted((a, b) => (Number(a.seq) || 0) - (Number(b.seq) || 0));
}

function noteEntry(scan: PageScan, entry: JsonRecord): void {
  const { id, pageId, seq } = entry;
  scan.ids.add(id);
  if (String(id).startsWith('pv_')) {
    if (pageId) scan.voidedPageIds.add(pageId);
    return;
  }
  // What the phone wrote, kept as it came.
  scan.records.push(entry as PageRecord);
  if (typeof seq === 'number') scan.seqToId.set(seq, id);
}

async function readPagesFile(profileRoot: string, bookId: unknown): Promise<string> {
  try {
    return (await readIfPresent(join(bookDir(profileRoot, bookId), PAGES_FILE))) ?? '';
  } catch {
    // A book that nobody can have has no pages either.
    return '';
  }
}

/** In whole milliseconds; 0 where there is no such file. */
export async function readTime(path: string): Promise<number> {
  try {
    return Math.floor((await stat(path)).mtimeMs);
  } catch {
    return 0;
  }
}
