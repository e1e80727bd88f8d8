/*
 * Stores the images of a book's pages as files named by page number, and finds them again by those
 * names. There is no list of them besides the folder itself. Writing goes through `changeBook`,
 * which refuses deleted books.
 */
import { access, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { bookDir, sanitizeId } from './book-folder.js';
import { changeBook } from './book-index.js';

export function pageImagePath(profileRoot: string, bookId: unknown, seq: number): string {
  return join(bookDir(profileRoot, bookId), 'images', `${seq}.jpg`);
}

/** A later image of the same page takes the place of the earlier one. */
export async function savePageImage(
  profileRoot: string,
  bookId: unknown,
  seq: unknown,
  base64: unknown,
): Promise<void> {
  const id = sanitizeId(bookId);
  // The number may come as text: "12" becomes 12, while "1.5", "abc" and 0 are refused below,
  // since the number becomes a file name.
  const page = typeof seq === 'string' ? Number(seq) : seq;
  if (!Number.isSafeInteger(page) || Number(page) <= 0) throw new Error('bad image seq');
  const bytes = Buffer.from(String(base64 ?? ''), 'base64');
  // Decoding base64 skips characters it does not know and does not throw, so bad input may show
  // only as an empty result.
  if (bytes.length === 0) throw new Error('empty-image');
  await changeBook(profileRoot, id, () =>
    writeFileAtomic(pageImagePath(profileRoot, id, Number(page)), bytes),
  );
}

export async function hasPageImage(profileRoot: string, bookId: unknown, seq: number): Promise<boolean> {
  try {
    await access(pageImagePath(profileRoot, bookId, seq));
    return true;
  } catch {
    return false;
  }
}

/** The numbers of the pages that have an image. */
export async function imageSeqs(profileRoot: string, bookId: unknown): Promise<number[]> {
  // A book without an images folder has none, which is no error.
  try {
    const names = await readdir(join(bookDir(profileRoot, bookId), 'images'));
    // Other files in the folder are passed over; "12.jpg" gives 12.
    return names.filter((name) => /^\d+\.jpg$/.test(name)).map((name) => Number.parseInt(name, 10));
  } catch {
    return [];
  }
}
