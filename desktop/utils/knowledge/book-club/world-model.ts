/*
 * Keeps one world model for each book in a JSON file in the book's folder. A new one replaces the
 * old as a whole, and only with a higher revision, which is checked and written within one queued
 * change.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { WorldModel } from '#shared/notebook/book-club.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { bookDir, sanitizeId } from './book-folder.js';
import { changeBook } from './book-index.js';

export async function readWorldModel(profileRoot: string, bookId: unknown): Promise<WorldModel | null> {
  return openWorldModel(bookDir(profileRoot, bookId)).read();
}

/** The phone always sends its whole state, of which the newest revision stays. */
export async function applyWorldModel(
  profileRoot: string,
  bookId: unknown,
  model: WorldModel,
): Promise<{ applied: true } | { applied: false; reason: 'stale-rev' }> {
  const rev = readRev(model);
  // 0 stands for a missing or unusable revision, which could not be compared with the stored one.
  if (rev === 0) throw new Error('world-model missing rev');
  return changeBook(profileRoot, sanitizeId(bookId), async (folder) => {
    const file = openWorldModel(folder);
    // With revision 5 stored, 5 and 4 are stale and 6 is written. Where nothing is stored the
    // revision reads as 0, so the first model gets in.
    if (readRev(await file.read()) >= rev) return { applied: false, reason: 'stale-rev' };
    await file.update(() => model);
    return { applied: true };
  });
}

/** 0 where there is none that counts. */
export function readRev(model: WorldModel | null): number {
  // Text is accepted as well: "7" counts as 7, while "abc", negative numbers and infinity give 0.
  const rev = typeof model?.rev === 'string' ? Number(model.rev) : model?.rev;
  return typeof rev === 'number' && Number.isFinite(rev) && rev > 0 ? rev : 0;
}

function openWorldModel(folder: string) {
  return createJsonFile<WorldModel | null>({
    path: join(folder, 'world-model.json'),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a world model');
      return value;
    },
    empty: () => null,
  });
}
