/** No emoji takes more; letters with this many accents are made to break their readers. */
const LONGEST_CHARACTER = 64;
/** The first sign in Unicode that can belong to the letter before it. */
const FIRST_JOINED = 0x300;

let segmenter: Intl.Segmenter | undefined;

/**
 * The beginning of a text, up to a whole character: providers refuse a request over half an emoji, and people would read
 * a letter without its accent or one member of a family.
 */
export function cutText(text: string, length: number): string {
  return text.slice(0, length < text.length ? characterAcross(text, length).start : length);
}

/** The end of a text, which begins with a whole character. */
export function cutTextStart(text: string, length: number): string {
  return length < text.length ? text.slice(characterAcross(text, text.length - length).end) : text;
}

/**
 * The rest of a text from a place on, beginning with a whole word if one begins within so many letters. Chinese, Japanese and
 * Thai put no blanks between their words, so that the next blank may lie far behind what is to be shown.
 */
export function cutToWord(text: string, start: number, letters: number): string {
  const blank = text.slice(start, start + letters).indexOf(' ');
  return blank < 0 ? cutTextStart(text, text.length - start) : text.slice(start + blank + 1);
}

/** A text that is longer is cut and ends with a mark, which comes on top of the length. */
export function shortenText(text: string, length: number, mark = '…'): string {
  return text.length > length ? cutText(text, length) + mark : text;
}

/** Shortens a text so that it fits together with the mark. */
export function fitText(text: string, length: number, mark = '…'): string {
  return text.length > length ? cutText(text, length - mark.length) + mark : text;
}

/** Where the character that a cut here would go through begins and ends: both are the position itself if there is none. */
function characterAcross(text: string, position: number): { start: number; end: number } {
  const between = { start: position, end: position };
  if (!(text.charCodeAt(position) >= FIRST_JOINED)) return between;
  // Made on first use: it takes twenty milliseconds, which no start needs to wait for.
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  const from = Math.max(0, position - LONGEST_CHARACTER);
  const characters = segmenter.segment(text.slice(from, position + LONGEST_CHARACTER));
  const { index, segment } = characters.containing(position - from)!;
  const start = from + index;
  if (start === position) return between;
  if (segment.length <= LONGEST_CHARACTER) return { start, end: start + segment.length };
  // The character has more accents than any real one. The cut may part these, but never halve one.
  const half = text.codePointAt(position - 1)! > 0xffff ? 1 : 0;
  return { start: position - half, end: position + half };
}
