/*
 * Judges the title of a blog post by its estimated width and by its capitals. Both checks take the
 * title from findTitle, so they speak of the same text: the H1 of the draft or, without one, the
 * title of the piece. For the capitals, the title is split into words with their positions, which
 * are then compared with the span of the primary keyword. Casing can lead to a warning but not to
 * a failure.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { readH1 } from './checked-draft.js';
import { defineCheck, notAbout } from './define-check.js';

/** Where search results cut a title. */
const MAX_TITLE_CHARS = 60;
const MAX_TITLE_PX = 580;
const NEAR_TITLE_CHARS = 55;
const NEAR_TITLE_PX = 540;

/**
 * Estimated widths in pixels for one character of each kind. They feed the limits above, so a
 * change here shifts which titles warn or fail.
 */
const APPROX_PX_PER_CHAR_20PX_ARIAL = { narrow: 6.5, default: 11.5, wide: 16, space: 5.5, digit: 11 };

const LOWERCASE_FUNCTION_WORDS = new Set(
  (
    'a an the and or but nor so yet for of in on at by to from with as is are was were be been being has have had do ' +
    'does did than that this these those into about over under between through before after up down out off against ' +
    'during vs'
  ).split(' '),
);

const LISTED_WORDS = 4;
const SHOWN_TITLE_LENGTH = 80;

/**
 * The position is an offset in the whole title, not in the clause, because it is compared with the
 * keyword's span.
 */
type TitleWord = { text: string; position: number; isFirst: boolean };

export const checkTitleLength = defineCheck(
  { id: 'title-length', label: 'Title Length', weight: 1, writingType: 'blog' },
  (piece, draft) => {
    const { title, source } = findTitle(piece, draft);
    if (!title) return notAbout('No title set yet (no H1 in draft, no brief title).');
    const px = approximateTitlePx(title);
    const message = `${source}: ${title.length} chars (~${px}px) · Google desktop limit ≈ ${MAX_TITLE_CHARS} chars / ${MAX_TITLE_PX}px`;
    // Either limit is enough: 40 capital W's are short in characters but come to 640 pixels.
    // Exactly 60 characters is not yet over and falls to the warning below.
    if (title.length > MAX_TITLE_CHARS || px > MAX_TITLE_PX) {
      return {
        status: 'fail',
        score: 0.3,
        message: `${message} — over limit, will truncate in search results`,
      };
    }
    if (title.length > NEAR_TITLE_CHARS || px > NEAR_TITLE_PX) {
      return {
        status: 'warn',
        score: 0.7,
        message: `${message} — near limit, may truncate on some devices`,
      };
    }
    return { status: 'pass', score: 1, message };
  },
);

/** Only the words of the primary keyword have capitals, and what has them anyway. */
export const checkTitleCasing = defineCheck(
  { id: 'title-casing', label: 'Title Casing', weight: 0.6, writingType: 'blog' },
  (piece, draft) => {
    const { title } = findTitle(piece, draft);
    if (!title) return notAbout('No title to check');
    const keyword = (piece.targetKeyword ?? '').trim();
    const span = findKeyword(title, keyword);
    const known = readKnownTokens(piece);
    const words = readTitleWords(title);
    // The end is exclusive. Without a keyword in the title the span is 0 to 0, which holds no
    // word, so all words are then judged as ordinary ones.
    const isInKeyword = ({ position }: TitleWord) => position >= span.start && position < span.end;
    const smallKeywordWords = words.filter((word) => isInKeyword(word) && /^\p{Ll}/u.test(word.text));
    // With the keyword "best tools", the title "Best Tools For Teams" is faulted for "For" but not
    // for "Teams", which is no function word. Words of two to five capitals count as acronyms and
    // are left alone, as is the first word of a clause.
    const capitalFunctionWords = words.filter(
      (word) =>
        !isInKeyword(word) &&
        !word.isFirst &&
        /^[A-Z]/.test(word.text) &&
        !/^[A-Z]{2,5}$/.test(word.text) &&
        !known.has(word.text.toLowerCase()) &&
        LOWERCASE_FUNCTION_WORDS.has(word.text.toLowerCase()),
    );
    // A condition that does not hold leaves false in the list, which the filter removes.
    const faults = [
      smallKeywordWords.length > 0 &&
        `primary keyword "${keyword}" should be title-cased in the title — lowercase words: ${listWords(smallKeywordWords)}`,
      capitalFunctionWords.length > 0 &&
        `function words capitalized mid-clause (should be lowercase outside the keyword): ${listWords(capitalFunctionWords)}`,
    ].filter(Boolean);
    if (faults.length > 0) return { status: 'warn', score: 0.5, message: faults.join(' · ') };
    return {
      status: 'pass',
      score: 1,
      message: `Sentence case + primary keyword title-cased ✓ — "${shortenText(title, SHOWN_TITLE_LENGTH)}"`,
    };
  },
);

/** How wide a title is in search results, estimated without a screen. */
export function approximateTitlePx(text: string): number {
  const { narrow, wide, space, digit, default: usual } = APPROX_PX_PER_CHAR_20PX_ARIAL;
  // The order of the tests matters: "I" must be caught as narrow and "M" and "W" as wide before
  // the general rule for capitals, which gives 13.6. "Wi 3" comes to 16 + 6.5 + 5.5 + 11 = 39.
  const widths = Array.from(text, (character) => {
    if (character === ' ') return space;
    if (/[iIlt.,!|:;'`]/.test(character)) return narrow;
    if (/[mwMW]/.test(character)) return wide;
    if (/[A-Z]/.test(character)) return wide * 0.85;
    return /\d/.test(character) ? digit : usual;
  });
  return Math.ceil(widths.reduce((sum, width) => sum + width, 0));
}

function findTitle({ title }: WritingPiece, draft: string): { title: string; source: string } {
  const heading = readH1(draft);
  return heading ? { title: heading, source: 'H1' } : { title: (title ?? '').trim(), source: 'brief title' };
}

function findKeyword(title: string, keyword: string): { start: number; end: number } {
  // In "Best CRM Tools 2025" the keyword "crm tools" gives 5 to 14. Only the first occurrence is
  // found.
  const found = keyword ? new RegExp(`\\b${literalPattern(keyword)}\\b`, 'i').exec(title) : null;
  return found ? { start: found.index, end: found.index + found[0].length } : { start: 0, end: 0 };
}

/** Words that the user writes with a capital, such as names. */
function readKnownTokens({ targetKeyword, relatedKeywords, brief }: WritingPiece): Set<string> {
  const texts = [targetKeyword, ...(relatedKeywords ?? []), brief?.angleNotes];
  // Compounds are split as well, so "Front-End" makes both "front" and "end" known. Lower case is
  // applied after the test for a capital, as the lookup uses lower-case words.
  const tokens = texts.flatMap((text) => (text ?? '').split(/[\s,;:—–\-/]+/));
  return new Set(tokens.filter((token) => /[A-Z]/.test(token)).map((token) => token.toLowerCase()));
}

/** The words with their places in the title; a new clause begins after each colon and dash. */
function readTitleWords(title: string): TitleWord[] {
  // The inner pattern can match nothing at a space; those empty runs are dropped before counting,
  // or the first word would not get order 0. Offsets add up: in `CRM: "The Best"` the second
  // clause starts at 4, its first run at 1, and one quotation mark precedes the word, so "The"
  // stands at 6.
  return Array.from(title.matchAll(/[^:—–]+/g), (clause) =>
    Array.from(clause[0].matchAll(/([*_'"`(]*)(\S*)/g))
      .filter(([run]) => run)
      .map(({ 1: marks = '', 2: word = '', index }, order) => ({
        text: withoutEnd(word, /[*_'"`)?!.,;:]/),
        position: clause.index + index + marks.length,
        isFirst: order === 0,
      })),
  )
    .flat()
    .filter(({ text }) => text);
}

function listWords(words: TitleWord[]): string {
  const listed = words.slice(0, LISTED_WORDS).map(({ text }) => `"${text}"`);
  const more = words.length - listed.length;
  return listed.join(', ') + (more > 0 ? ` +${more} more` : '');
}
