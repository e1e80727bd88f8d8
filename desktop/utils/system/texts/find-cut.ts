import { shortenText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { findChangedPlace } from './changed-place.js';

/** What somebody has cut out of a text. */
export type Cut = {
  /** As it stood there. */
  removed: string;
  /** Its beginning, by which people know it. Empty for pictures. */
  quote: string;
};

/** Two neighbouring words, of which `second` is where the second one begins, or a picture. */
type Phrase = { phrase: string; start: number; second: number; end: number };

/** In words. Writers change and cut fewer all the time, and have them typed again in a moment. */
const SHORTEST_CUT = 8;
/** Looking through more would hold up whoever waits. */
const LONGEST_PLACE = 200_000;
const QUOTE_LENGTH = 70;

/**
 * Pictures, by their address; tags and line ends, at which a phrase ends; and words. The parts of a picture have limits, or a
 * text full of half ones would take hours.
 */
const TOKEN =
  /<img\b(?=[^<>]*>)[^<>]*?\bsrc=["']([^"'<>]+)[^<>]*>|!\[[^\]]{0,500}\]\(\s{0,9}<?([^\s)>]{1,2000})(?:[\s>][^)]{0,500})?\)|<[^<>]*>|\n|&nbsp;|[\p{L}\p{M}\p{N}]+/giu;
/** Letters that count as words by themselves, as no blanks part their words. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;
/** Texts in HTML have no others than their tags. */
const LINE_ENDS = /(?<=[>\n])/;
const PICTURE = '!';
const NOWHERE = { start: 0, end: 0, length: 0 };

/** A passage or a picture that stands in the one text and nowhere in the other, if there is one. */
export function findCut(stored: string, next: string): Cut | null {
  const { start, kept } = findChangedPlace(stored, next);
  const removed = stored.slice(start, stored.length - kept);
  if (removed.length < SHORTEST_CUT) return null;
  // Texts are saved all the time, so only the place that has changed is looked at.
  const before = readPlace(stored, start, stored.length - kept);
  const after = readPlace(next, start, next.length - kept);
  const place = findOwnLines(before, after).slice(0, LONGEST_PLACE);
  const phrases = listPhrases(place);
  // What was changed all over a book may have grown: the same words stand further on then.
  const known = new Set(
    listPhrases(findOwnLines(after, before).slice(0, 2 * LONGEST_PLACE)).map(({ phrase }) => phrase),
  );
  const gone = new Set(phrases.map(({ phrase }) => phrase).filter((phrase) => !known.has(phrase)));
  return countWords([...gone]) >= SHORTEST_CUT
    ? { removed, quote: quoteLongest(place, phrases, gone) }
    : null;
}

/** A picture counts like a whole passage, and two letters of a script without blanks like one word. */
function countWords(phrases: string[]): number {
  const weigh = (phrase: string) =>
    phrase.startsWith(PICTURE) ? SHORTEST_CUT : UNSPACED.test(phrase) ? 0.5 : 1;
  return phrases.reduce((sum, phrase) => sum + weigh(phrase), 0);
}

/** With what is around it up to the next tags or line ends: no word and no picture is to be looked at in halves. */
function readPlace(text: string, start: number, end: number): string {
  const before = text.slice(0, start);
  const opening = Math.max(before.lastIndexOf('<'), before.lastIndexOf('\n'), 0);
  const ending = end + text.slice(end, end + LONGEST_PLACE).search(/[>\n]|$/) + 1;
  return text.slice(opening, ending);
}

/** Without the lines that both have, of which a whole book may lie between two changes. */
function findOwnLines(text: string, other: string): string {
  const others = new Set(other.split(LINE_ENDS));
  return text
    .split(LINE_ENDS)
    .filter((line) => !others.has(line))
    .join('');
}

/** Whether a text still holds it. The letters at its ends may also belong to what stood around it. */
export function holdsCut(text: string, { removed }: Cut): boolean {
  return text.includes(removed.slice(2, -2));
}

function quoteLongest(text: string, phrases: Phrase[], gone: ReadonlySet<string>): string {
  let [longest, run] = [NOWHERE, NOWHERE];
  let knownEnd = -1;
  for (const { phrase, start, second, end } of phrases) {
    const isGone = gone.has(phrase) && !phrase.startsWith(PICTURE);
    // The word before the passage is in its first phrase, too.
    const runStart = run.length > 0 ? run.start : knownEnd > start ? second : start;
    run = isGone ? { start: runStart, end, length: run.length + 1 } : NOWHERE;
    if (!isGone) knownEnd = end;
    if (run.length > longest.length) longest = run;
  }
  const words = text.slice(longest.start, longest.end).replace(/<[^<>]*>|&nbsp;/g, ' ');
  return shortenText(toLine(words), QUOTE_LENGTH);
}

function listPhrases(text: string): Phrase[] {
  const phrases: Phrase[] = [];
  let last: { word: string; start: number } | null = null;
  for (const { 0: token, 1: html, 2: markdown, index } of text.matchAll(TOKEN)) {
    const picture = html ?? markdown;
    if (picture) phrases.push({ phrase: PICTURE + picture, start: index, second: index, end: index });
    if (picture || /^[<\n]/.test(token)) last = null;
    if (picture || /^[<\n&]/.test(token)) continue;
    let start = index;
    for (const word of UNSPACED.test(token) ? token : [token.toLowerCase()]) {
      const end = start + word.length;
      if (last) phrases.push({ phrase: `${last.word} ${word}`, start: last.start, second: start, end });
      last = { word, start };
      start = end;
    }
  }
  return phrases;
}
