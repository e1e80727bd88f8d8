import { withoutEnd } from '#shared/texts/without-end.js';
import type { QuotationItem } from '#shared/writing/writing.js';
import {
  candidatesFromQuotationsList,
  type DraftQuote,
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
/** So many letters beside a quote tell where it stands, such as ", said Captain Sø". */
const PLACE_LENGTH = 16;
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
  return restoreQuotes(draft, candidates);
}

/**
 * What stands in `sources` are somebody's words, too: a quote that was corrected by them stays. Where the draft is a revision
 * of `original`, a quote is also known by the words around it.
 */
export function restoreQuotes(
  draft: string,
  candidates: QuoteCandidate[],
  { sources = [], original = '' }: { sources?: string[]; original?: string } = {},
): { draft: string; changes: QuoteChange[] } {
  const changes: QuoteChange[] = [];
  if (candidates.length === 0) return { draft, changes };

  const known = [...candidates.map(({ normalized }) => normalized), ...sources.map(normalizeForQuoteCompare)];
  const places = extractDraftQuotes(original).map((quote) => ({
    text: quote.text,
    sides: readAround(original, quote),
  }));
  let text = draft;
  // From the last to the first, so that those before keep their places.
  for (const quote of extractDraftQuotes(draft).reverse()) {
    const normalized = normalizeForQuoteCompare(quote.text);
    if (isVerbatim(normalized, known)) continue;
    const closest = findClosestQuoteCandidate(normalized, candidates)?.candidate ?? findAtSamePlace(quote);
    const change = judgeQuote(quote.text, closest, draft.slice(quote.end));
    changes.push(change);
    if (change.type !== 'restored') continue;
    const passage = quote.openChar + change.restored + quote.closeChar;
    text = text.slice(0, quote.start) + passage + text.slice(quote.end);
  }
  return { draft: text, changes };

  /** The only quote that had the same words beside it, unless the revision has it elsewhere. */
  function findAtSamePlace(quote: DraftQuote): QuoteCandidate | undefined {
    const around = readAround(draft, quote);
    const [found, another] = places.filter(({ sides }) =>
      sides.some((words, side) => words.length === PLACE_LENGTH && words === around[side]),
    );
    if (!found || another || draft.includes(found.text)) return undefined;
    return { text: found.text, normalized: normalizeForQuoteCompare(found.text) };
  }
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

/** What lies before a quote and behind it. */
function readAround(text: string, { start, end }: DraftQuote): string[] {
  return [text.slice(Math.max(0, start - PLACE_LENGTH), start), text.slice(end, end + PLACE_LENGTH)];
}

function judgeQuote(
  original: string,
  candidate: QuoteCandidate | undefined,
  textBehind: string,
): QuoteChange {
  if (!candidate) return { type: 'invented', original };
  const [candidateLen, draftLen] = [candidate.text.length, original.length];
  if (candidateLen > 2 * draftLen) return { type: 'skipped-too-large', original, candidateLen, draftLen };
  return { type: 'restored', original, restored: endAs(candidate.text, original, textBehind) };
}

/** The words are the speaker's, but where their sentence ends the text around it says: “Yes,” she said. „Ja“, sagte sie. */
function endAs(words: string, original: string, textBehind: string): string {
  const isAsked = /[?!？！]$/.test(original);
  const [comma = ''] =
    isAsked && /^\s*\p{Ll}/u.test(textBehind) ? [','] : (/[.,。、，،]$/.exec(original) ?? []);
  const end = isAsked && !comma ? '.' : comma;
  // Neither an abbreviation nor words that trail off lose their points.
  if (/(?<!\.\p{L}|\.)[.。,、，،]$/u.test(words)) return words.slice(0, -1) + end;
  return /[\p{L}\p{N}]$/u.test(words) ? words + end : words;
}

/** Also without its last mark, since a full stop becomes a comma before "she said". */
function isVerbatim(normalized: string, known: string[]): boolean {
  const shortened = withoutEnd(normalized, /[.,;:!?。、，！？]/);
  const form = isLongEnough(shortened) ? shortened : normalized;
  return known.some((text) => text.includes(form));
}

/** Words of some length. Of Japanese and Chinese, which have no blanks, the letters that carry the meaning. */
function readWords(normalized: string): string[] {
  const spaced = normalized.toLowerCase().replace(MEANINGFUL, ' $& ').replace(HIRAGANA, ' ');
  return spaced.split(' ').filter((word) => word.length >= SHORTEST_WORD || MEANINGFUL_OR_KOREAN.test(word));
}
