import { join } from 'node:path';
import { readIfPresent, removeFile } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { findChangedPlace } from '../../system/texts/changed-place.js';
import { hashOf } from '../../system/texts/replace-text.js';

/** What stands between `start` and `end` from now on. */
type Splice = { start: number; end: number; text: string };

/** One save. `base` is the hash of the draft in the piece's file, and stands in the first line. */
type TypedLine = Splice & { base?: string; title?: string; updatedAt: string };

type Draft = Pick<WritingPiece, 'draft' | 'title' | 'updatedAt'>;
/** Also as a file holds it. */
type StoredDraft = { draft?: unknown; title?: unknown; updatedAt?: unknown };

/** Then the piece is written as a whole again: reading many lines takes longer than that. */
const LONGEST = 2 ** 16;

/**
 * What was typed into a piece since its file was written as a whole. A book is saved every second or two: written anew each
 * time, it would wear out the disk.
 */
export function openTypedText(folder: string) {
  const path = join(folder, 'typed.jsonl');

  /** Read it before the piece: one that is written as a whole meanwhile holds all of this. */
  async function read(): Promise<TypedLine[]> {
    // Only `append` writes it.
    return parseJsonLines((await readIfPresent(path)) ?? '') as TypedLine[];
  }

  /** `lines` are those that are there. False where the piece is to be written as a whole. */
  async function append(lines: readonly TypedLine[], before: Draft, after: Draft): Promise<boolean> {
    const splice = findSplice(before.draft, after.draft);
    const length = lines.reduce((sum, { text }) => sum + text.length, splice.text.length);
    if (length > LONGEST) return false;
    const line: TypedLine = {
      ...(lines.length === 0 && { base: hashOf(before.draft) }),
      ...splice,
      ...(after.title !== before.title && { title: after.title }),
      updatedAt: after.updatedAt,
    };
    await appendJsonLines(path, [line], { isFlushed: true });
    return true;
  }

  return { path, read, append, remove: () => removeFile(path) };
}

/** The piece as it is by now. Lines that belong to another draft are older than the file. */
export function withTyped<Piece extends StoredDraft>(piece: Piece, lines: readonly TypedLine[]): Piece {
  let draft = textOf(piece.draft);
  if (lines.length === 0 || lines[0]!.base !== hashOf(draft)) return piece;
  let last: Splice = { start: 0, end: 0, text: '' };
  // Most is typed where the last words were, and copying a whole book for each line would take long.
  for (const { start, end, text } of lines) {
    const [from, to] = [start - last.start, end - last.start];
    if (from >= 0 && to <= last.text.length) {
      last = { ...last, text: last.text.slice(0, from) + text + last.text.slice(to) };
    } else {
      draft = applySplice(draft, last);
      last = { start, end, text };
    }
  }
  const title = lines.findLast((line) => line.title !== undefined)?.title ?? piece.title;
  return { ...piece, draft: applySplice(draft, last), title, updatedAt: lines.at(-1)!.updatedAt };
}

function applySplice(draft: string, { start, end, text }: Splice): string {
  return draft.slice(0, start) + text + draft.slice(end);
}

function findSplice(before: string, after: string): Splice {
  const { start, kept } = findChangedPlace(before, after);
  return { start, end: before.length - kept, text: after.slice(start, after.length - kept) };
}
