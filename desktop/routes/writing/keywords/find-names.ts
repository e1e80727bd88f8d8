import { extractProperNounsFromBrief } from '../prompt-blocks/proper-nouns.js';

/** Words that only German texts have. All its nouns begin with a capital. */
const GERMAN =
  /(?<!\p{L})(?:der|das|und|ist|nicht|eine?|einen|für|mit|auf|von|aus|wie|wir|zum|zur|bei)(?!\p{L})/iu;
/** Such as TideWatch, which is a name wherever it stands. */
const ODD_CAPITAL = /\p{Ll}\p{Lu}/u;

/**
 * The names in a brief. The first word of a sentence has a capital anyway, and so has each word of many titles: those are
 * what the article is about.
 */
export function findNames(texts: string[]): string[] {
  const brief = texts.join('\n');
  // "MIT" is no German word.
  const isGerman = GERMAN.test(brief.replace(/\p{Lu}{2,}/gu, ''));
  const words = brief.split(/[.!?:;\n]+/).flatMap((sentence) => {
    const [first = '', ...others] = sentence.match(/[\p{L}\p{N}_-]+/gu) ?? [];
    const isTitle = !others.some((word) => word.length > 3 && /^\p{Ll}/u.test(word));
    return [first, ...others].filter(
      (word) => ODD_CAPITAL.test(word) || (word !== first && !isGerman && !isTitle && !isAcronym(word)),
    );
  });
  const plainWords = new Set(brief.match(/(?<!\p{L})\p{Ll}+/gu));
  return extractProperNounsFromBrief(words.join(' ')).filter((name) => !plainWords.has(name.toLowerCase()));
}

/** Fields of work such as SEO, more often than brands. */
function isAcronym(word: string): boolean {
  return word === word.toUpperCase();
}
