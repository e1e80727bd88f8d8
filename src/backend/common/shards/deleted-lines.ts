import { Transform } from 'node:stream';
import { DELETED_TAG } from '../records/memory-entry.js';
import { LINE_END } from './growing-file.js';

/** Within a text that somebody wrote, the quotation marks would stand behind a "\". */
const MARK = Buffer.from(JSON.stringify(DELETED_TAG));

export const holdsDeleted = (content: Buffer) => content.includes(MARK);

/**
 * The lines of a shard without those that the user has deleted, which stay in the file for as long as they can come back from
 * the archive. Whoever shows or copies a shard by itself reads it so. The line ends stay: an empty file would pass for one
 * that never got its lines.
 */
export function withoutDeletedLines(content: Buffer): Buffer {
  if (!holdsDeleted(content)) return content;
  const kept: Buffer[] = [];
  let start = 0;
  for (let found = content.indexOf(MARK); found >= 0; found = content.indexOf(MARK, start)) {
    kept.push(content.subarray(start, content.lastIndexOf(LINE_END, found) + 1));
    const end = content.indexOf(LINE_END, found);
    start = end < 0 ? content.length : end;
  }
  return Buffer.concat([...kept, content.subarray(start)]);
}

/** The same for a shard that is too large to be held as a whole. */
export function createDeletedLineFilter(): Transform {
  let held: Buffer[] = [];
  return new Transform({
    transform(piece: Buffer, _encoding, done) {
      const end = piece.lastIndexOf(LINE_END) + 1;
      const whole = end > 0 && withoutDeletedLines(Buffer.concat([...held, piece.subarray(0, end)]));
      held = whole ? [piece.subarray(end)] : [...held, piece];
      done(null, whole || undefined);
    },
    flush(done) {
      done(null, withoutDeletedLines(Buffer.concat(held)));
    },
  });
}

/** Whether nothing is left but line ends. */
export const isBlank = (content: Buffer) => content.every((byte) => byte <= 0x20);
