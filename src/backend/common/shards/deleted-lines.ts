import { LEFT_TAG } from '#shared/imports/left-version.js';
import { DELETED_TAG } from '../records/memory-entry.js';
import { LINE_END } from './growing-file.js';

/** Within a text that somebody wrote, the quotation marks would stand behind a "\\". */
const [DELETED, LEFT] = [DELETED_TAG, LEFT_TAG].map((tag) => Buffer.from(JSON.stringify(tag))) as [
  Buffer,
  Buffer,
];

/** Whether there are lines that nobody is shown. */
export const holdsHidden = (content: Buffer) => content.includes(DELETED) || content.includes(LEFT);

/**
 * The lines of a shard without those that the user has deleted, which stay in the file for as long as they can come back from
 * the archive. Whoever copies a shard by itself reads it so. The line ends stay: an empty file would pass for one that never got
 * its lines.
 */
export const withoutDeletedLines = (content: Buffer) => withoutLines(content, DELETED);

/** What is shown of a shard: without versions of messages that the user has left for others, too. */
export const readShownLines = (content: Buffer) => withoutLines(withoutDeletedLines(content), LEFT);

function withoutLines(content: Buffer, mark: Buffer): Buffer {
  if (!content.includes(mark)) return content;
  const kept: Buffer[] = [];
  let start = 0;
  for (let found = content.indexOf(mark); found >= 0; found = content.indexOf(mark, start)) {
    kept.push(content.subarray(start, content.lastIndexOf(LINE_END, found) + 1));
    const end = content.indexOf(LINE_END, found);
    start = end < 0 ? content.length : end;
  }
  return Buffer.concat([...kept, content.subarray(start)]);
}

/** Whether nothing is left but line ends. */
export const isBlank = (content: Buffer) => content.every((byte) => byte <= 0x20);
