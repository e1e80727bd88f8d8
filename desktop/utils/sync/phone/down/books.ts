import { createWorkSlices } from '#base/processes/work-slices.js';
import { buildBootstrapPayload, buildDownIndex } from '../../../knowledge/book-club/book-club-store.js';
import { createPayloads } from './payloads.js';

const MAX_BOOKCLUB_BYTES = 8 * 1024 * 1024;

/** Every book in short, and those in full that the phone asks for. */
export async function collectBooks(profileRoot: string, wanted: readonly string[]) {
  const { books, tombstones } = await buildDownIndex(profileRoot);
  if (books.length === 0 && tombstones.length === 0 && wanted.length === 0) return null;
  const payloads = createPayloads(MAX_BOOKCLUB_BYTES);
  const slices = createWorkSlices();
  for (const id of new Set(wanted)) {
    if (slices.isOver()) await slices.next();
    if (!books.some((book) => book.id === id)) continue;
    const content = await buildBootstrapPayload(profileRoot, id);
    if (!content) continue;
    // By their numbers, so the first pages of the book are dropped first.
    await payloads.addNewest(id, content.pages, (pages) => ({ ...content, pages }));
  }
  return { data: { books, tombstones, bootstrap: payloads.bootstrap }, count: books.length };
}
