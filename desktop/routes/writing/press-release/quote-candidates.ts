import { withoutEnd } from '#shared/texts/without-end.js';
import type { QuotationItem } from '#shared/writing/writing.js';

/** A quotation as the user has supplied it, with the form in which texts are compared. */
export type QuoteCandidate = { text: string; normalized: string };

/** A quoted passage: what stands between its marks, with their blanks, and where it begins and ends with them. */
export type DraftQuote = { start: number; end: number; text: string; openChar: string; closeChar: string };

const SHORTEST_QUOTE = 10;
/** Of scripts that put no blanks between words. */
const UNSPACED_LETTER = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;
const LONGEST_ROW = 5000;
const LONGEST_PASSAGE = 3000;

/** All marks around quotes, as a class of letters: which language uses which, a text does not tell. */
const DOUBLE_MARKS = '“”„‟″«»「」『』';
const SINGLE_MARKS = '‘’‚‛′‹›';
/** How quotes begin and end: “so”, „so“, „so”, «so», »so« or 「so」. */
const PAIRS = [
  ['“', '”‟'],
  ['„', '“”‟'],
  ['«', '»'],
  ['»', '«'],
  ['「', '」'],
  ['『', '』'],
] as const;
/** Up to the end of a paragraph: a mark without its partner would take the rest of the text along. */
const wordsWithout = (marks: string) => String.raw`(?:(?!\n\s*\n|</?(?:p|h[1-6]|li)\b)[^${marks}])*`;
/** Where a quote in single marks ends, as those within it are apostrophes: beside a stop, or at the end of a line. */
const SINGLE_END = String.raw`(?:(?<=[.,!?…])[’']|[’'](?=[.,;:!?)]|$))(?!\p{L})`;
/**
 * Straight marks open after a blank, a bracket or a tag only: others are inches, or stand in a tag. So do single ones, which
 * are apostrophes elsewhere.
 */
const QUOTED = new RegExp(
  [
    ...PAIRS.map(([open, close]) => `(${open})(${wordsWithout(open + close)})([${close}])`),
    String.raw`(?<=^|[\s(>])(")([^"\n]{10,}?)(")(?=$|[\s.,;:!?)<])`,
    `(‚)(${wordsWithout('‚‘')})(‘)`,
    String.raw`(?<=^|[\s(>])([‘'])([^‘"\n]{10,1000}?)(${SINGLE_END})`,
  ].join('|'),
  'gmu',
);

const ANY_MARK = new RegExp(`["${DOUBLE_MARKS}]`);
const WHOLLY_QUOTED = new RegExp(`^["${DOUBLE_MARKS}]([^"${DOUBLE_MARKS}]*)["${DOUBLE_MARKS}]$`);

/** A Chinese or Japanese letter says as much as two others. */
export function isLongEnough(text: string): boolean {
  return text.length + (text.match(UNSPACED_LETTER)?.length ?? 0) >= SHORTEST_QUOTE;
}

/** The same for texts that differ only in the shape of their marks, dashes and blanks. */
export function normalizeForQuoteCompare(text: unknown): string {
  return String(text ?? '')
    .replace(new RegExp(`[${DOUBLE_MARKS}]`, 'g'), '"')
    .replace(new RegExp(`[${SINGLE_MARKS}]`, 'g'), "'")
    .replace(/[—–]/g, '--')
    .replace(/\s+/g, ' ')
    .trim();
}

export function extractDraftQuotes(draft: string): DraftQuote[] {
  return Array.from(draft.matchAll(QUOTED), (match) => {
    const [whole, ...groups] = match;
    const [open = '', words = '', close = ''] = groups.filter((group) => group !== undefined);
    const text = words.trim();
    // French marks have a blank on their inner side.
    const [lead = '', trail = ''] = text ? words.split(text) : [];
    const place = { start: match.index, end: match.index + whole.length };
    return { ...place, text, openChar: open + lead, closeChar: trail + close };
  }).filter(({ text }) => isLongEnough(text));
}

/** What the author says, without what others are quoted with. */
export function withoutQuotes(draft: string): string {
  return draft.replace(QUOTED, '');
}

export function candidatesFromQuotationsList(quotationsList: QuotationItem[]): QuoteCandidate[] {
  // People paste a quote together with its marks, which the draft has already.
  const texts = quotationsList.map(({ text }) => WHOLLY_QUOTED.exec(text.trim())?.[1] ?? text);
  return collectCandidates(texts, LONGEST_ROW);
}

/** What people are quoted with in a text that is there already. */
export function candidatesFromDraft(draft: string): QuoteCandidate[] {
  return collectCandidates(
    extractDraftQuotes(draft).map(({ text }) => text),
    LONGEST_ROW,
  );
}

/** Out of notes in any form: passages in quotation marks, answers of an interview, then whole paragraphs. */
export function extractInputQuoteCandidates(quotations: string): QuoteCandidate[] {
  const quoted = extractDraftQuotes(quotations).map(({ text }) => text);
  const answers = Array.from(quotations.matchAll(/^A:\s*(\S.*)$/gm), ([, answer = '']) =>
    withoutEnd(answer, ANY_MARK).replace(new RegExp(`^${ANY_MARK.source}+`), ''),
  );
  const paragraphs = quotations
    .split(/\n{2,}/)
    .map((paragraph) => paragraph.trim())
    .filter((paragraph) => !/^(?:Q\d*:\s|All\s+quotes?\s+below)/i.test(paragraph));
  return collectCandidates([...quoted, ...answers, ...paragraphs], LONGEST_PASSAGE);
}

function collectCandidates(texts: string[], maxLength: number): QuoteCandidate[] {
  const candidates = new Map<string, QuoteCandidate>();
  for (const text of texts.map((text) => text.trim())) {
    const normalized = normalizeForQuoteCompare(text);
    if (!isLongEnough(text) || text.length > maxLength || candidates.has(normalized)) continue;
    candidates.set(normalized, { text, normalized });
  }
  return [...candidates.values()];
}
