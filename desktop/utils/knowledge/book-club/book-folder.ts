import { join, resolve } from 'node:path';
import { createWorkQueue } from '#base/files/work-queue.js';
import { isPhoneId } from '#base/paths/path-names.js';
import { cutText } from '#shared/texts/cut-text.js';

export const DIR_NAME = 'book-club';
export const MAX_ID_LEN = 128;

/** One change at a time in each profile, so that each sees what the one before has left. */
const changes = createWorkQueue();

/** The phone makes the ids, and they become names of folders and files. */
export function sanitizeId(id: unknown): string {
  return requireId(id, 'book');
}

export function sanitizeDiscussionId(id: unknown): string {
  return requireId(id, 'discussion');
}

export function bookclubRoot(profileRoot: string): string {
  return join(profileRoot, DIR_NAME);
}

export function bookDir(profileRoot: string, bookId: unknown): string {
  return join(bookclubRoot(profileRoot), sanitizeId(bookId));
}

export function changeInOrder<T>(profileRoot: string, change: () => Promise<T>): Promise<T> {
  return changes.run(resolve(profileRoot), change);
}

function requireId(id: unknown, kind: string): string {
  const text = String(id ?? '');
  // The message goes back to the phone as the reason why the entry was refused.
  if (!isPhoneId(text)) throw new Error(`Invalid ${kind} id: "${cutText(text, 40)}"`);
  return text;
}
