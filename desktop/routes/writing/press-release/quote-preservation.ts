import { withoutEnd } from '#shared/texts/without-end.js';
import type { QuotationItem } from '#shared/writing/writing.js';
import {
  candidatesFromQuotationsList,
  extractDraftQuotes,
  extractInputQuoteCandidates,
  isLongEnough,
  normalizeForQuoteCompare,
  type QuoteCandidate,
} from './quote-candidates.js';

export type QuoteChange =
  | { type: 'restored'; original: string; restored: string }
  /** Nobody has supplied anything like it. */
  | { type: 'invented'; original: string }
  /** What was supplied is so much longer that it would swamp the passage. */
  | { type: 'skipped-too-large'; original: string; candidateLen: number; draftLen: number };

/** With fewer words in common, quotes were overwritten by others on the same subject. */
const LOWEST_SCORE = 0.6;
const SHORTEST_WORD = 4;
const MEANINGFUL = /\p{Script=Han}|\p{Script=Katakana}+/gu;
const HIRAGANA = /\p{Script=Hiragana}+/gu;
const MEANINGFUL_OR_KOREAN = /^(?:\p{Script=Han}|\p{Script=Katakana}|\p{Script=Hangul}{2})/u;

/** Gives quotes that a model has reworded their own words back: people are quoted with what they said. */
export function enforceQuotePreservation(
  draft: string,
  quotations: string,
  quotationsList: QuotationItem[],
): { draft: string; changes: QuoteChange[] } {
  const candidates =
    quotationsList.length > 0
      ? candidatesFromQuotationsList(quotationsList)
      : extractInputQuoteCandidates(quotations);
  const changes: QuoteChange[] = [];
  if (candidates.length === 0) return { draft, changes };

  let text = draft;
  // From the last to the first, so that those before keep their places.
  for (const quote of extractDraftQuotes(draft).reverse()) {
    const normalized = normalizeForQuoteCompare(quote.text);
    if (isVerbatim(normalized, candidates)) continue;
    const change = judgeQuote(quote.text, findClosestQuoteCandidate(normalized, candidates)?.candidate);
    changes.push(change);
    if (change.type !== 'restored') continue;
    const passage = quote.openChar + change.restored + quote.closeChar;
    text = text.slice(0, quote.start) + passage + text.slice(quote.end);
  }
  return { draft: text, changes };
}

export function findClosestQuoteCandidate(
  draftQuoteNorm: string,
  candidates: QuoteCandidate[],
): { candidate: QuoteCandidate; score: number } | undefined {
  const draftWords = readWords(draftQuoteNorm);
  const wanted = new Set(draftWords);
  let closest: { candidate: QuoteCandidate; score: number } | undefined;
  for (const candidate of candidates) {
    const words = readWords(candidate.normalized);
    const shared = words.filter((word) => wanted.has(word)).length;
    const score = shared / Math.min(draftWords.length, words.length);
    if (score >= LOWEST_SCORE && score > (closest?.score ?? 0)) closest = { candidate, score };
  }
  return closest;
}

function judgeQuote(original: string, candidate: QuoteCandidate | undefined): QuoteChange {
  if (!candidate) return { type: 'invented', original };
  const [candidateLen, draftLen] = [candidate.text.length, original.length];
  if (candidateLen > 2 * draftLen) return { type: 'skipped-too-large', original, candidateLen, draftLen };
  return { type: 'restored', original, restored: candidate.text };
}

/** Also without its last mark, since a full stop becomes a comma before "she said". */
function isVerbatim(normalized: string, candidates: QuoteCandidate[]): boolean {
  const shortened = withoutEnd(normalized, /[.,;:!?。、，！？]/);
  const form = isLongEnough(shortened) ? shortened : normalized;
  return candidates.some((candidate) => candidate.normalized.includes(form));
}

/** Words of some length. Of Japanese and Chinese, which have no blanks, the letters that carry the meaning. */
function readWords(normalized: string): string[] {
  const spaced = normalized.toLowerCase().replace(MEANINGFUL, ' $& ').replace(HIRAGANA, ' ');
  return spaced.split(' ').filter((word) => word.length >= SHORTEST_WORD || MEANINGFUL_OR_KOREAN.test(word));
}
