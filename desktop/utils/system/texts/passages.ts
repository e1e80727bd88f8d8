/** What a text says, as pairs of neighbouring words and its pictures: so a passage is found again wherever it stands. */
export type Phrases = ReadonlySet<string>;

/** Whoever cuts fewer has them typed again in a moment, and corrects them all the time. */
const PASSAGE_LENGTH = 12;
const EXCERPT_LENGTH = 60;

const PICTURE = /<img\b[^<>]*?\bsrc\s*=\s*["']([^"']+)["'][^<>]*>|!\[[^\]]*\]\(\s*<?([^\s)>]+)[^)]*\)/gi;
/** Chinese, Japanese and Thai letters count by themselves, as no blanks part their words. A tag or a line's end parts phrases. */
const WORD =
  /<[^<>]*>|\n|&nbsp;|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]\p{M}*|(?:(?![\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}])[\p{L}\p{N}\p{M}])+/gu;

export function readPhrases(text: string): Phrases {
  const phrases = new Set(Array.from(text.matchAll(PICTURE), ([, html, markdown]) => `!${html ?? markdown}`));
  for (const { phrase } of walkPhrases(text)) phrases.add(phrase);
  return phrases;
}

export function withoutPhrases(phrases: Phrases, others: Phrases): Phrases {
  return new Set([...phrases].filter((phrase) => !others.has(phrase)));
}

/** Whether somebody could come looking for this. */
export function isPassage(phrases: Phrases): boolean {
  return phrases.size >= PASSAGE_LENGTH || [...phrases].some((phrase) => phrase.startsWith('!'));
}

/** What a person would know the passage by: the beginning of the longest stretch of these phrases. */
export function quotePassage(text: string, phrases: Phrases): string {
  let longest = { start: 0, end: 0, length: 0 };
  let run = longest;
  for (const { phrase, start, end } of walkPhrases(text)) {
    if (!phrases.has(phrase)) run = { start: 0, end: 0, length: 0 };
    else run = { start: run.length > 0 ? run.start : start, end, length: run.length + 1 };
    if (run.length > longest.length) longest = run;
  }
  return text.slice(longest.start, longest.end).replace(/<[^<>]*>|\s+/g, ' ').trim();
}

function* walkPhrases(text: string) {
  let last: { word: string; start: number } | null = null;
  for (const match of text.replace(PICTURE, (picture) => '\n'.repeat(picture.length)).matchAll(WORD)) {
    const word = match[0];
  }
}
