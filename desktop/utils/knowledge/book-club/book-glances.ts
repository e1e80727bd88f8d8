/*
 * Puts together, for the books in the index, their latest page and the picture to go with it. A
 * survey of the pages files gives the page and the numbers, and the images folder tells which
 * numbers have a picture.
 */
import { join } from 'node:path';
import type { BookGlance, BookGlances } from '#shared/notebook/book-club.js';
import { surveyFiles } from '../../system/file-surveys/answer-survey.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { bookDir } from './book-folder.js';
import { readIndex } from './book-index.js';
import { PAGES_FILE, readTime } from './book-pages.js';
import { imageSeqs, pageImagePath } from './page-images.js';

/** Reads the pages of a book again only when some have come: a shelf may hold a hundred long books. */
export function createBookGlances() {
  const readKnown = createKnownFiles((paths) => surveyFiles('bookPages', paths));

  return async function readGlances(profileRoot: string): Promise<BookGlances> {
    const { books } = await readIndex(profileRoot);
    const known = await readKnown(books.map(({ id }) => join(bookDir(profileRoot, id), PAGES_FILE)));
    const glances = books.map(async ({ id }, number): Promise<[string, BookGlance]> => {
      // Answers are matched to books by position, so the paths must be asked in the order of
      // `books`.
      const { latest, seqs } = known[number]!;
      const withImage = new Set(await imageSeqs(profileRoot, id));
      // The first match in the order of `seqs` wins: with 9, 8, 7 and images for 7 and 8, it is 8.
      const seq = seqs.find((each) => withImage.has(each));
      const imageMtime = seq === undefined ? 0 : await readTime(pageImagePath(profileRoot, id, seq));
      return [id, { latest, ...(seq !== undefined && { pictured: { seq, imageMtime } }) }];
    });
    return Object.fromEntries(await Promise.all(glances));
  };
}
