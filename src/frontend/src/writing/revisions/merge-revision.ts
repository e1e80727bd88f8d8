import { splitAtCode } from '../../../../shared/split-at-code.js';

/**
 * A revised draft with what was written since the revising began: paragraphs that the author has added, changed or deleted
 * meanwhile go with it as they are now. All others are those of the revision.
 */
export function mergeRevision(base: string, current: string, revised: string): string {
  if (current === base || current === revised) return revised;
  const before = splitParagraphs(base);
  const now = splitParagraphs(current);
  const next = splitParagraphs(revised);
  const placeNow = matchParagraphs(before, now);
  const placeNext = matchParagraphs(before, next);
  // Another draft altogether, which cannot go with the revision.
  if (Math.max(measureGrowth(before, now), measureGrowth(next, now)) < 0.5) return revised;

  /** A paragraph that is new in the revision may be in the draft already, where some of it was applied. */
  const findTaken = (paragraph: string) =>
    next.findIndex(
      (other, index) =>
        !placeNext.includes(index) && rateLikeness(readWords(paragraph), readWords(other)) > 0.5,
    );

  // Below each revised paragraph stands what the author has put there.
  const places = next.map((paragraph) => [paragraph]);
  const top: string[] = [];
  const taken = new Set([top]);
  let place = top;
  now.forEach((paragraph, index) => {
    const origin = placeNow.indexOf(index);
    const counterpart = places[placeNext[origin] ?? findTaken(paragraph)];
    if (counterpart) place = counterpart;
    if (paragraph === before[origin]) return;
    if (taken.has(place) || !counterpart) place.push(paragraph);
    else place[0] = paragraph;
    if (counterpart) taken.add(counterpart);
  });
  before.forEach((_, index) => {
    const counterpart = places[placeNext[index]!];
    if (placeNow[index] === -1 && counterpart) counterpart[0] = '';
  });
  return [top, ...places].flat().filter(Boolean).join('\n\n');
}

function splitParagraphs(markdown: string): string[] {
  return splitAtCode(markdown.replace(/\r\n?/g, '\n'))
    .flatMap(({ text, isCode }) => (isCode ? [text] : text.split(/\n[ \t]*(?=\n)/)))
    .map((paragraph) => paragraph.replace(/^\n+|\s+$/g, ''))
    .filter(Boolean);
}

/** How much of a text is still in what became of it, from 0 to 1. */
function measureGrowth(from: string[], to: string[]): number {
  const places = matchParagraphs(from, to);
  const kept = from.map((paragraph, index) => {
    const words = readWords(paragraph);
    const wordsNow = readWords(to[places[index]!] ?? '');
    return words.size ? countShared(words, wordsNow) / words.size : 1;
  });
  return kept.reduce((sum, part) => sum + part, 0) / (kept.length || 1);
}

/** For each paragraph the place of its counterpart in the other text, or -1. They stay in order. */
function matchParagraphs(from: string[], to: string[]): number[] {
  const [fromWords, toWords] = [from, to].map((paragraphs) => paragraphs.map(readWords)) as [
    Set<string>[],
    Set<string>[],
  ];
  const rate = (i: number, j: number) => {
    if (from[i] === to[j]) return 2;
    if (isHeading(from[i]!) !== isHeading(to[j]!)) return Number.NEGATIVE_INFINITY;
    // Between two that match, even a paragraph that was written anew stands for the old one.
    return 0.01 + rateLikeness(fromWords[i]!, toWords[j]!);
  };
  const scores = Array.from({ length: from.length + 1 }, () => new Float64Array(to.length + 1));
  for (let i = from.length - 1; i >= 0; i--) {
    for (let j = to.length - 1; j >= 0; j--) {
      const paired = rate(i, j) + scores[i + 1]![j + 1]!;
      scores[i]![j] = Math.max(paired, scores[i + 1]![j]!, scores[i]![j + 1]!);
    }
  }
  const places = from.map(() => -1);
  let [i, j] = [0, 0];
  while (i < from.length && j < to.length) {
    const score = scores[i]![j]!;
    if (score === scores[i + 1]![j]) i++;
    else if (score === scores[i]![j + 1]) j++;
    else places[i++] = j++;
  }
  return places;
}

function isHeading(paragraph: string): boolean {
  return /^#{1,6}\s/.test(paragraph);
}

function readWords(paragraph: string): Set<string> {
  return new Set(paragraph.toLowerCase().match(/[\p{L}\p{N}]+/gu));
}

/** From 0 to 1. */
function rateLikeness(one: Set<string>, other: Set<string>): number {
  return (2 * countShared(one, other)) / (one.size + other.size || 1);
}

function countShared(one: Set<string>, other: Set<string>): number {
  return [...one].filter((word) => other.has(word)).length;
}
