/** For each paragraph of `from` the place of its counterpart in `to`, or -1. The counterparts stand in the same order. */
export function matchParagraphs(from: readonly string[], to: readonly string[]): number[] {
  const [fromWords, toWords] = [from.map(readWords), to.map(readWords)];
  const rate = (i: number, j: number) => {
    if (from[i] === to[j]) return 2;
    if (isHeading(from[i]!) !== isHeading(to[j]!)) return Number.NEGATIVE_INFINITY;
    // More than 0, so that a paragraph without a common word is paired, too, where those before and after it match: it
    // was written anew.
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

/** How much of the text `from` is still to be found in `to`, from 0 to 1. */
export function measureKept(from: readonly string[], to: readonly string[]): number {
  const places = matchParagraphs(from, to);
  const kept = from.map((paragraph, index) => {
    const words = readWords(paragraph);
    const wordsNow = readWords(to[places[index]!] ?? '');
    return words.size ? countShared(words, wordsNow) / words.size : 1;
  });
  return kept.reduce((sum, part) => sum + part, 0) / (kept.length || 1);
}

/** Whether two paragraphs have at least half of their words in common. */
export function areAlike(one: string, other: string): boolean {
  return rateLikeness(readWords(one), readWords(other)) >= 0.5;
}

function isHeading(paragraph: string): boolean {
  return /^(?:#{1,6}\s|<h[1-6]\b)/.test(paragraph);
}

function readWords(paragraph: string): Set<string> {
  const text = paragraph.replace(/<[^<>]*>/g, ' ');
  return new Set(text.toLowerCase().match(/[\p{L}\p{N}]+/gu));
}

/** How many of their words two paragraphs have in common, from 0 to 1. */
function rateLikeness(one: Set<string>, other: Set<string>): number {
  return (2 * countShared(one, other)) / (one.size + other.size || 1);
}

function countShared(one: Set<string>, other: Set<string>): number {
  return [...one].filter((word) => other.has(word)).length;
}
