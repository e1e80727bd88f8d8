import { withoutEnd } from '#shared/texts/without-end.js';
import type { QuotationItem } from '#shared/writing/writing.js';

/** A quotation as the user has supplied it, with the form in which texts are compared. */
export type QuoteCandidate = { text: string; normalized: string };

/** A quoted passage: what stands between its marks, and where it begins and ends with them. */
export type DraftQuote = { start: number; end: number; text: string; openChar: string; closeChar: string };

export const SHORTEST_QUOTE = 10;
const LONGEST_ROW = 5000;
const LONGEST_PASSAGE = 3000;

/** Up to the end of a paragraph: a mark without its partner would take the rest of the text along. */
const WORDS = String.raw`(?:(?!\n\s*\n|</?(?:p|h[1-6]|li)\b)[^“„”‟])*`;
/** “So”, „so“ or „so”. Straight marks open after a blank, a bracket or a tag only: others are inches, or stand in a tag. */
const QUOTED = new RegExp(
  [
    `(“)(${WORDS})([”‟])`,
    `(„)(${WORDS})([“”‟])`,
    String.raw`(?<=^|[\s(>])(")([^"\n]{10,}?)(")(?=$|[\s.,;:!?)<])`,
  ].join('|'),
  'gm',
);

/** The same for texts that differ only in the shape of their marks, dashes and blanks. */
export function normalizeForQuoteCompare(text: unknown): string {
  return String(text ?? '')
    .replace(/[“”„‟″]/g, '"')
    .replace(/[‘’‚‛′]/g, "'")
    .replace(/[—–]/g, '--')
    .replace(/\s+/g, ' ')
    .trim();
}

export function extractDraftQuotes(draft: string): DraftQuote[] {
  return Array.from(draft.matchAll(QUOTED), (match) => {
    const [whole, ...groups] = match;
    const [openChar = '', text = '', closeChar = ''] = groups.filter((group) => group !== undefined);
    return { start: match.index, end: match.index + whole.length, text: text.trim(), openChar, closeChar };
  }).filter(({ text }) => text.length >= SHORTEST_QUOTE);
}

/** What the author says, without what others are quoted with. */
export function withoutQuotes(draft: string): string {
  return draft.replace(QUOTED, '');
}

export function candidatesFromQuotationsList(quotationsList: QuotationItem[]): QuoteCandidate[] {
  // People paste a quote together with its marks, which the draft has already.
  const texts = quotationsList.map(({ text }) => /^[“„"]([^“„"”‟]*)[”‟"]$/.exec(text.trim())?.[1] ?? text);
  return collectCandidates(texts, LONGEST_ROW);
}

/** Out of notes in any form: passages in quotation marks, answers of an interview, then whole paragraphs. */
export function extractInputQuoteCandidates(quotations: string): QuoteCandidate[] {
  const quoted = extractDraftQuotes(quotations).map(({ text }) => text);
  const answers = Array.from(quotations.matchAll(/^A:\s*(\S.*)$/gm), ([, answer = '']) =>
    withoutEnd(answer, /["”‟]/).replace(/^["“„]+/, ''),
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
    if (text.length < SHORTEST_QUOTE || text.length > maxLength || candidates.has(normalized)) continue;
    candidates.set(normalized, { text, normalized });
  }
  return [...candidates.values()];
}
