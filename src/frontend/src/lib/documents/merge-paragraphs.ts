import { diff3Merge } from 'node-diff3';
import { findHunks } from './diff-lists.js';
import { areAlike, matchParagraphs } from './match-paragraphs.js';

export type Merged = {
  blocks: string[];
  /** False where both have changed the same words: what `theirs` says there is missing. */
  isWhole: boolean;
};

/**
 * A sentence of a paragraph, or a whole list, table or the like. People write and delete sentences, also across the
 * borders of paragraphs.
 */
type Piece = {
  text: string;
  /** What parts it from the next one. */
  gap: string;
  /** The tags around the paragraph that it is in. Null for what is no paragraph, and stays in one piece. */
  frame: { open: string; close: string } | null;
  /** Whether a paragraph begins with it. */
  isFirst: boolean;
};

/**
 * The sentences of both texts, each of them once: added ones stay, deleted ones go unless `mine` has changed them, and
 * those that both have changed are merged word by word.
 */
export function mergeParagraphs(
  stored: readonly string[],
  mine: readonly string[],
  theirs: readonly string[],
): Merged {
  const base = stored.flatMap(splitPieces);
  const own = compare(base, mine.flatMap(splitPieces));
  const other = compare(base, theirs.flatMap(splitPieces));
  dropRepeated(own.added, other.added);
  let isWhole = true;

  const merged: Piece[] = [];
  /** Whether the piece is gone with which this paragraph begins in one of the texts. */
  let isOpen = false;
  for (let place = 0; place <= base.length; place++) {
    const [first, ...rest] = [...own.added[place]!, ...other.added[place]!];
    if (first) merged.push({ ...first, isFirst: first.isFirst || isOpen }, ...rest);
    const isBegun: boolean = isOpen && first !== undefined;
    isOpen &&= !isBegun;
    const before = base[place];
    if (!before) continue;
    const [mineNow, theirsNow] = [own.kept[place], other.kept[place]];
    if (mineNow && theirsNow) {
      const text = mergeWords(before.text, mineNow.text, theirsNow.text);
      const areOthers = text === null && !areAlike(mineNow.text, theirsNow.text);
      if (areOthers) merged.push(theirsNow);
      isWhole &&= text !== null || areOthers;
      const pick = <Name extends keyof Piece>(name: Name) =>
        isSameValue(mineNow[name], before[name]) ? theirsNow[name] : mineNow[name];
      merged.push({
        text: text ?? mineNow.text,
        gap: pick('gap'),
        frame: pick('frame'),
        isFirst: pick('isFirst') && !(isBegun && !before.isFirst),
      });
      isOpen = false;
    } else {
      if (mineNow && mineNow.text !== before.text) merged.push(mineNow);
      isWhole &&= !theirsNow || theirsNow.text === before.text;
      isOpen ||= (mineNow ?? theirsNow)?.isFirst ?? false;
    }
  }
  return { blocks: joinPieces(merged), isWhole };
}

function isSameValue(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

/** What has become of each piece of `base`, and what was added before it; the last is what was added behind all. */
function compare(base: Piece[], now: Piece[]): { kept: (Piece | undefined)[]; added: Piece[][] } {
  const kept: (Piece | undefined)[] = [];
  const added: Piece[][] = Array.from({ length: base.length + 1 }, () => []);
  const [old, young] = [base, now].map((pieces) => pieces.map(({ text }) => text)) as [string[], string[]];
  const places = new Map<number, number>();
  let [i, j] = [0, 0];
  const end = { start: old.length, end: old.length, otherStart: young.length, otherEnd: young.length };
  for (const hunk of [...findHunks(old, young), end]) {
    while (i < hunk.start) places.set(j++, i++);
    matchSentences(old.slice(i, hunk.end), young.slice(j, hunk.otherEnd)).forEach((match, index) => {
      if (match >= 0) places.set(j + match, i + index);
    });
    [i, j] = [hunk.end, hunk.otherEnd];
  }
  let place = 0;
  now.forEach((piece, index) => {
    const origin = places.get(index);
    if (origin === undefined) added[place]!.push(piece);
    else {
      kept[origin] = piece;
      place = origin + 1;
    }
  });
  return { kept, added };
}

/** Comparing each with each takes too long where a model has written everything anew. */
const MOST_PAIRS = 100_000;

function matchSentences(old: string[], young: string[]): number[] {
  if (old.length * young.length > MOST_PAIRS) return [];
  return matchParagraphs(old, young).map((match, index) =>
    match >= 0 && isVersion(old[index]!, young[match]!) ? match : -1,
  );
}

function isVersion(one: string, other: string): boolean {
  if (isEmpty(one) || isEmpty(other)) return one === other;
  return areAlike(one, other) || hasGrown(one, other) || hasGrown(other, one);
}

/** No whole sentence: "Prof.", "Am 14." and the like may begin several. */
const SHORTENED = /^\S+\.$|(?:^|\s)(?:\d+|\p{Lu}\p{L}{0,2})\.$/u;

/** Takes out what both have added. Where one of them has written on in it, that one stays. */
function dropRepeated(own: Piece[][], other: Piece[][]): void {
  const isSentence = ({ text }: Piece) => !isEmpty(text) && !SHORTENED.test(text);
  const left = own.flat().filter(isSentence);
  const [gone, count] = [new Set<Piece>(), other.flat().length];
  const isSame = left.length * count > MOST_PAIRS ? (one: string, next: string) => one === next : hasGrown;
  for (const piece of other.flat()) {
    if (!isSentence(piece)) continue;
    const place = left.findIndex(({ text }) => isSame(piece.text, text) || isSame(text, piece.text));
    const [twin] = place < 0 ? [] : left.splice(place, 1);
    if (twin) gone.add(isSame(piece.text, twin.text) ? piece : twin);
  }
  for (const lists of [own, other])
    lists.forEach((pieces, place) => {
      lists[place] = pieces.filter((piece) => !gone.has(piece));
    });
}

const HTML_PARAGRAPH = /^(<(p|h[1-6])\b[^<>]*>)(.*)(<\/\2>)$/s;
const OTHER_BLOCK = /^(?:[^\S\r\n]*(?:[-*+>|#<]|\d+[.)]\s|```|~~~)| {4}|\t)/m;
/** Behind the sign that ends a sentence, and the quotation marks and tags that end with it. */
const SENTENCE_END = /(?=\s)(?<=[.!?…](?:[^\p{L}\p{N}\s<>]|<\/[^<>]*>)*)(\s+)|(?<=[。！？])()(?=.)/u;

function splitPieces(block: string): Piece[] {
  const [, open = '', , content = block, close = ''] = HTML_PARAGRAPH.exec(block) ?? [];
  if (!open && OTHER_BLOCK.test(block)) return [{ text: block, gap: '', frame: null, isFirst: true }];
  const parts = content.split(SENTENCE_END).filter((part) => part !== undefined);
  return parts.flatMap((text, index) =>
    index % 2
      ? []
      : [
          {
            text,
            gap: parts[index + 1] ?? (/[。！？]$/.test(text) ? '' : ' '),
            frame: { open, close },
            isFirst: index === 0,
          },
        ],
  );
}

function joinPieces(pieces: Piece[]): string[] {
  const blocks: Piece[][] = [];
  for (const piece of pieces) {
    const block = blocks.at(-1);
    const begins = !block || piece.isFirst || piece.frame?.close !== block[0]!.frame?.close;
    if (begins) blocks.push([piece]);
    else block.push(piece);
  }
  return blocks.map((block) => {
    const { open, close } = block[0]!.frame ?? { open: '', close: '' };
    const text = block.map(({ text, gap }, index) => (index < block.length - 1 ? text + gap : text)).join('');
    return open + text + close;
  });
}

/** Whether somebody has written on in a text, or in the middle of it. */
function hasGrown(before: string, after: string): boolean {
  const [old, young] = [readText(before), readText(after)];
  let head = 0;
  while (head < old.length && old[head] === young[head]) head++;
  return young.length >= old.length && young.endsWith(old.slice(head));
}

function isEmpty(paragraph: string): boolean {
  return readText(paragraph) === '';
}

/** Without the marks of an editor, but for what can be seen. */
function readText(paragraph: string): string {
  return paragraph.replace(/<(?!img\b|hr\b)[^<>]*>/g, '').trim();
}

/**
 * A text with the changes of both. Null where they have changed the same words, or one of them has written it
 * anew.
 */
function mergeWords(base: string, mine: string, theirs: string): string | null {
  if (mine === theirs || theirs === base) return mine;
  if (mine === base) return theirs;
  if (!areAlike(base, mine) || !areAlike(base, theirs)) return null;
  const parts = diff3Merge(splitWords(mine), splitWords(base), splitWords(theirs)).map(({ ok, conflict }) => {
    if (ok) return ok.join('');
    return conflict.o.length > 0 ? null : joinAdditions(conflict.a.join(''), conflict.b.join(''));
  });
  return parts.includes(null) ? null : parts.join('');
}

/** Where both have added words to a line, or items to a list, at the same place, all of them stay. */
function joinAdditions(mine: string, theirs: string): string | null {
  if (isElement(mine) && isElement(theirs)) return mine + theirs;
  const areWords = [mine, theirs].every((text) => /^[^<>]*\p{L}[^<>]*$/u.test(text));
  if (!areWords) return null;
  // What was saved on the way may have been written on since.
  if (hasGrown(theirs, mine)) return mine;
  return hasGrown(mine, theirs) ? theirs : mine + theirs;
}

function isElement(html: string): boolean {
  return /^<li\b.*<\/li>$/s.test(html);
}

/** The words, blanks and signs of a paragraph. A tag stays in one piece, so that none is put together from two. */
function splitWords(text: string): string[] {
  return text.match(/<[^<>]*>|[\p{L}\p{M}\p{N}]+|\s+|./gsu) ?? [];
}
