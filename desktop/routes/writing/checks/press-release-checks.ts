/*
 * Checks a press release for three conventions: a dateline, quotes with a named speaker, and prose
 * free of marketing clichés. The checks are independent of each other and work on the raw draft
 * with regular expressions, the last one after quoted speech is taken out. The first two look for
 * a leftover placeholder before they look for the real thing.
 */
import { countOf } from '#shared/texts/count-of.js';
import { withoutQuotes } from '../press-release/quote-candidates.js';
import { defineCheck } from './define-check.js';

/**
 * "May" is missing from the short forms because it is already its own full name. The pattern below
 * allows a full stop after a month, so "Mar. 3, 2025" is read too.
 */
const MONTHS =
  'January|February|March|April|May|June|July|August|September|October|November|December|' +
  'Jan|Feb|Mar|Apr|Jun|Jul|Aug|Sept|Sep|Oct|Nov|Dec';
/** "AUSTIN, TX — March 3, 2025 —", or "MALMÖ — March 3, 2025 —" */
const DATELINE = new RegExp(
  '(?<!\\p{L})\\p{L}[\\p{L}\\s.]{1,40}(?:,\\s*\\p{L}[\\p{L}.]{1,20})?\\s*[—–-]+\\s*' +
    `(?:${MONTHS})\\.?\\s+\\d{1,2},?\\s+(?:19|20)\\d\\d\\s*[—–-]`,
  'iu',
);

const ATTRIBUTION_AFTER = /[”"][\s,]*(?:said|added|noted|continued|explained|wrote|commented)\s+\p{L}{2}/iu;
/**
 * The g flag makes match() return all hits for the count. The two patterns used with test() go
 * without it, because test() on a global pattern remembers its last position between calls.
 */
const COUNTED_ATTRIBUTION = /[”"][\s,]*(?:said|added|noted|continued|explained)\s+\p{L}{2}/giu;
/**
 * Case matters here, so there is no i flag: with it, "said that the" would pass for a name. Two
 * capitalized words are needed, as in "said Anna, Chief".
 */
const ATTRIBUTION_BEFORE = /(?:said|added|noted|explained)\s+\p{Lu}\p{Ll}+[\s,]+\p{Lu}/u;

/**
 * Each hyphen becomes an optional hyphen or space, so "game-changing" also finds "game changing"
 * and "gamechanging". The patterns are global and shared by all calls, which works with match()
 * because it starts from the beginning each time.
 */
const PUFFERY_TERMS = [
  'revolutionary',
  'game-changing',
  'game-changer',
  'industry-leading',
  'best-in-class',
  'cutting-edge',
  'world-class',
  'state-of-the-art',
  'next-generation',
  'leading provider',
  'innovative solution',
  'unparalleled',
  'unprecedented',
  'groundbreaking',
  'disruptive',
  'paradigm shift',
  'seamlessly',
  'leverage synergies',
  'best-of-breed',
].map((term) => ({ term, pattern: new RegExp(`\\b${term.replaceAll('-', '[- ]?')}\\b`, 'gi') }));

const LISTED_TERMS = 4;

export const checkDateline = defineCheck(
  { id: 'dateline', label: 'Dateline', weight: 1, writingType: 'press_release' },
  (_piece, draft) => {
    // This must come before the dateline test. That pattern ignores case and takes any letters for
    // a place, so "CITY, STATE — March 3, 2025 —" would pass as a real dateline.
    if (/\bCITY,\s*STATE\b/.test(draft)) {
      return {
        status: 'warn',
        score: 0.4,
        message:
          'Dateline contains "CITY, STATE" placeholder — set Press Profile location or edit the dateline before publishing',
      };
    }
    if (DATELINE.test(draft)) {
      return { status: 'pass', score: 1, message: 'Dateline present with city, state, and date ✓' };
    }
    return {
      status: 'fail',
      score: 0,
      message:
        'No standard dateline found — press releases need "CITY, STATE — Month Day, Year —" at the start of the lead paragraph',
    };
  },
);

export const checkAttributedQuotes = defineCheck(
  { id: 'attributed-quotes', label: 'Attributed Quotes', weight: 1, writingType: 'press_release' },
  (_piece, draft) => {
    if (/\[QUOTE/i.test(draft)) {
      return {
        status: 'fail',
        score: 0,
        message:
          '[QUOTE …] placeholder still present — add real quotes via the Quotations field before publishing',
      };
    }
    if (ATTRIBUTION_AFTER.test(draft) || ATTRIBUTION_BEFORE.test(draft)) {
      const count = draft.match(COUNTED_ATTRIBUTION)?.length ?? 0;
      return { status: 'pass', score: 1, message: `${countOf(count, 'attributed quote')} found ✓` };
    }
    return {
      status: 'fail',
      score: 0,
      message:
        'No attributed quotes found — press releases need at least one "Quote," said Name, Title attribution',
    };
  },
);

/** Such words are a spokesperson's to say, never the release's own. */
export const checkPufferyWords = defineCheck(
  { id: 'puffery', label: 'Marketing Puffery', weight: 1, writingType: 'press_release' },
  (_piece, draft) => {
    const prose = withoutQuotes(draft);
    const hits = PUFFERY_TERMS.map(({ term, pattern }) => ({
      term,
      count: prose.match(pattern)?.length ?? 0,
    })).filter(({ count }) => count > 0);
    // Occurrences are added up, not different terms: "unparalleled" used twice gives a total of 2
    // and fails, though the list shows one entry with "(×2)".
    const total = hits.reduce((sum, { count }) => sum + count, 0);
    const list = hits
      .slice(0, LISTED_TERMS)
      .map(({ term, count }) => `"${term}"${count > 1 ? ` (×${count})` : ''}`)
      .join(', ');
    if (total === 0) {
      return { status: 'pass', score: 1, message: 'No marketing puffery detected in release prose ✓' };
    }
    if (total === 1) {
      return {
        status: 'warn',
        score: 0.6,
        message: `1 marketing-cliché term in release prose: ${list}. Either attribute it in a quote or remove`,
      };
    }
    return {
      status: 'fail',
      score: 0.3,
      message: `${total} marketing-cliché terms in release prose: ${list}${hits.length > LISTED_TERMS ? '…' : ''}. Outlets strip these — attribute in quotes or remove`,
    };
  },
);
