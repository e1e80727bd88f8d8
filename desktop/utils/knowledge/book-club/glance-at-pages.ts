import { basename, dirname } from 'node:path';
import type { PageRecord } from '#shared/notebook/book-club.js';
import { scanPages, sortPages } from './book-pages.js';

/** What the shelf shows of a book's pages; their numbers tell which of them may have a picture. */
export type PagesGlance = { latest?: PageRecord; seqs: number[] };

/** For a thread of its own: reads all pages of these files. */
export function glanceAtPages(paths: readonly string[]): Promise<PagesGlance[]> {
  return Promise.all(
    paths.map(async (path) => {
      const folder = dirname(path);
      const profileRoot = dirname(dirname(folder));
      const { records, voidedPageIds } = await scanPages(profileRoot, basename(folder));
      const pages = sortPages(records.filter(({ id }) => !voidedPageIds.has(id))).reverse();
      return { latest: pages[0], seqs: pages.flatMap(({ seq }) => seq ?? []) };
    }),
  );
}
