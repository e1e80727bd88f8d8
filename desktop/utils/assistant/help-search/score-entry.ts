import type { HelpEntry } from '#shared/lumora/help.js';
import { cutText } from '#shared/texts/cut-text.js';

const STOPWORDS: ReadonlySet<string> = new Set(
  `the a an is are was were be been being do does did done have has had can could should would will shall may might must
  and or but if then than that this these those i you we they it me my your our their to of in on at by for with from as
  about how what when where why who which so just some any all no not mine`.split(/\s+/),
);

const TAG_POINTS = 5;
const TITLE_POINTS = 4;
const SUMMARY_POINTS = 2;
const BODY_POINTS = 1;

/** A question has no more. Each word is looked for in every entry. */
const MAX_QUERY_LENGTH = 2000;

/** The words of a query that tell something. */
export function tokenizeQuery(query: string): string[] {
  return tokenize(cutText(query, MAX_QUERY_LENGTH)).filter((token) => !STOPWORDS.has(token));
}

/** 0 for an entry that only mentions the words in passing. */
export function scoreEntry(
  { id = '', title = '', summary = '', body = '', tags = [] }: Partial<HelpEntry>,
  tokens: readonly string[],
): number {
  const names = [...tags, id].map((name) => name.toLowerCase());
  const titleWords = new Set(tokenize(title));
  const summaryWords = new Set(tokenize(summary));
  const bodyWords = new Set(tokenize(body));

  const points = tokens.map((token) => {
    if (names.includes(token) || tags.some((tag) => tag.toLowerCase().endsWith(`:${token}`))) {
      return TAG_POINTS;
    }
    if (titleWords.has(token)) return TITLE_POINTS;
    if (summaryWords.has(token)) return SUMMARY_POINTS;
    return bodyWords.has(token) ? BODY_POINTS : 0;
  });
  if (Math.max(...points) <= BODY_POINTS) return 0;
  return points.reduce<number>((sum, each) => sum + each, 0);
}

function tokenize(text: string): string[] {
  return text
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter((token) => token.length > 1);
}
