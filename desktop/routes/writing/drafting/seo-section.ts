/*
 * Writes the part of a blog prompt that deals with search: the keywords, how to case them, and how
 * long and in what case the title should be. The fixed rules are the same for all pieces, and
 * around them stand lines built from the piece's own keywords. The result is a list of lines with
 * the heading first, or an empty list, by which the caller knows to leave the section out.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import { when } from '../prompt-blocks/prompt-lines.js';

/**
 * Words that `toTitleCase` keeps small inside a keyword. They are stored in lower case, so a word
 * must be lowered before it is looked up.
 */
const FUNCTION_WORDS = new Set('a an the and or but of in on at by to from with as is are for'.split(' '));

/**
 * Needed because the keyword is quoted to the model as stored, and copying it literally would
 * carry lower-case names into the text.
 */
const CASING_RULES = [
  'CASING NORMALIZATION (target + related keywords):',
  'Keyword databases store keywords in lower case. Keep every character and the word order of each keyword (letters, hyphens, spaces) and adjust ONLY capitalization where English requires it. Examples (stored → written):',
  '  - "ai memory" → "AI memory"',
  '  - "seo for small business" → "SEO for small business"',
  '  - "local-first software" → "local-first software"',
  '  - "best crm for london startups" → "best CRM for London startups"',
  '  - DO NOT drop a hyphen.',
  '  - DO NOT join hyphenated words into one.',
  '  - DO NOT add or remove any character.',
];

/**
 * The sentence case asked for here and the title-cased keyword meet in one heading, which is why
 * an example follows the rules.
 */
const TITLE_RULES = [
  'TITLE LENGTH (H1):',
  '  - Keep the H1 within ≤60 characters / ~580 pixels at 20px Arial: this is the display limit of desktop search results, and longer titles are cut off there.',
  '  - For audiences that read mostly on mobile, aim ≤55 characters / ~550px.',
  '  - Capitals and wide letters (M, W) take more width than narrow ones (i, l, t).',
  '  - These limits affect display only, not ranking.',
  '',
  'TITLE CASING (H1) — important, easy to get wrong:',
  '  - The H1 is in sentence case EXCEPT for the primary keyword.',
  '  - Capitalize the first word.',
  '  - Capitalize the first word after a colon, em dash or en dash.',
  '  - Function words in mid-clause (a, an, the, and, or, but, of, in, on, at, by, to, from, with, as, is, are, for and the like) stay lower case outside the keyword.',
  '  - Acronyms (AI, SEO, API, AEO, IT, CEO) are always upper case.',
  '  - Proper nouns and brand names keep their own casing.',
  '  - Inside the title, the primary keyword is title-cased, with function words inside it in lower case.',
];

/**
 * Follows the piece's own example and is also there when only related keywords are given, since
 * that other example needs a target keyword.
 */
const GENERAL_EXAMPLE = [
  'General-pattern example:',
  '  Keyword "persistent memory" → H1 "AI with Persistent Memory: Why Local-First Tools Beat the Cloud"',
  '  - "AI": an acronym, always upper case.',
  '  - "with": a function word in mid-clause, lower case.',
  '  - "Persistent Memory": the primary keyword, title-cased.',
  '  - "Why": the first word after the colon, capitalized.',
  '  - "Local-First Tools Beat the Cloud": capitalize like this only where the words are names or part of the keyword; otherwise sentence case applies.',
];

/** How a blog post gets found. Empty without any keyword. */
export function describeSeo({ targetKeyword, relatedKeywords }: WritingPiece): string[] {
  // Blank entries are dropped first, so a list such as [" ", ""] counts as no keywords and does
  // not bring the section about.
  const related = relatedKeywords.map((keyword) => keyword.trim()).filter(Boolean);
  // One kind of keyword is enough. With related ones alone, the lines about the target keyword are
  // left out and the casing and title rules stay.
  if (!targetKeyword && related.length === 0) return [];
  return [
    'SEO TARGETING:',
    ...when(
      targetKeyword,
      `- Target keyword: "${targetKeyword}"`,
      '  - MUST appear naturally in: H1 (title), first paragraph, and at least one H2.',
      '  - Do not stuff it: about 3 to 5 occurrences across the body, fewer if the topic does not carry more.',
    ),
    ...when(
      related.length > 0,
      `- Related keywords: ${related.map((keyword) => `"${keyword}"`).join(', ')}`,
      '  - Weave them in where they fit; omit one that does not fit.',
    ),
    '',
    ...CASING_RULES,
    '',
    ...TITLE_RULES,
    '',
    ...when(
      targetKeyword,
      `Worked example for THIS piece (primary keyword: "${targetKeyword}"):`,
      `  - In body prose: "${targetKeyword}", with capitalization adjusted only where English requires it (for example "ai" → "AI").`,
      `  - In the H1: "${toTitleCase(targetKeyword)}"`,
      '',
    ),
    ...GENERAL_EXAMPLE,
  ];
}

/**
 * Gives the form that the prompt shows for the H1: "best tools FOR the job" becomes "Best Tools
 * for the Job".
 */
function toTitleCase(keyword: string): string {
  return keyword
    .split(/\s+/)
    .map((word, index) => {
      // Lowered whatever the user typed, so "FOR" is found among the function words and the rest
      // of a word in capitals comes out small.
      const lowerCase = word.toLowerCase();
      // The first word is exempt, as a title may begin with it: "the job" gives "The Job".
      if (index > 0 && FUNCTION_WORDS.has(lowerCase)) return lowerCase;
      return lowerCase.charAt(0).toUpperCase() + lowerCase.slice(1);
    })
    .join(' ');
}
