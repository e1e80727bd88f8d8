/*
 * Measures the shape of a draft: its length against a target, its H2 sections, and the length of
 * the paragraph that opens each section. The section checks get their parts from the readers in
 * checked-draft.js and then count words or characters. The two checks on opening paragraphs use
 * the same measure but ask different things: one how many sections have a short lead, the other
 * how short the shortest lead is.
 */
import { countOf } from '#shared/texts/count-of.js';
import { countWords } from '#shared/texts/count-words.js';
import { toLine } from '#shared/texts/to-line.js';
import { defaultTargetLengthFor } from '#shared/writing/writing.js';
import { readH2s, readLeadParagraph, readSections } from './checked-draft.js';
import { defineCheck } from './define-check.js';

const SHORTEST_TARGET = 100;
const SHORTEST_SECTION = 50;
const LONGEST_ATOMIC_LEAD = 80;
const LONGEST_SNIPPET = 70;

export const checkWordCount = defineCheck(
  { id: 'word-count', label: 'Word Count', weight: 1 },
  ({ writingType, brief }, draft) => {
    // A missing, zero or non-numeric target becomes 0 or NaN, and the default for the writing type
    // takes its place.
    const wanted = Number(brief?.targetLength) || defaultTargetLengthFor(writingType);
    // The lower bound also keeps a tiny or negative target out of the division below.
    const target = Math.max(SHORTEST_TARGET, wanted);
    const words = countWords(draft);
    // With 700 words for a target of 1000 the deviation is 0.3, which warns and shows "−30%"; 500
    // words give 0.5 and fail. Too long counts as much as too short.
    const deviation = Math.abs(1 - words / target);
    const sign = words < target ? '−' : '+';
    const message = `${words.toLocaleString('en-US')} words (target ${target.toLocaleString('en-US')}, ${sign}${Math.round(deviation * 100)}%)`;
    if (deviation > 0.4) return { status: 'fail', score: 0.2, message };
    if (deviation > 0.2) return { status: 'warn', score: 0.6, message };
    return { status: 'pass', score: 1, message };
  },
);

export const checkH2Structure = defineCheck(
  { id: 'h2-structure', label: 'H2 Structure', weight: 1, writingType: 'blog' },
  (_piece, draft) => {
    const count = readH2s(draft).length;
    // Sections are measured in characters here, not words, once toLine has worked on their text.
    const populated = readSections(draft).filter(
      (section) => toLine(section).length > SHORTEST_SECTION,
    ).length;
    if (count === 0) return { status: 'fail', score: 0, message: 'No H2 headers found' };
    const message = `${countOf(count, 'H2 section')}, ${populated} with substantive content`;
    // A single heading warns even when its section is well filled, so this stands before the
    // comparison with the filled sections.
    if (count === 1) return { status: 'warn', score: 0.5, message };
    if (populated < count) return { status: 'warn', score: 0.7, message };
    return { status: 'pass', score: 1, message };
  },
);

const notApplicable = 'Not applicable to this writing type';

/** Sections whose first paragraph can stand alone, as search and answer engines quote it. */
export const checkAtomicBlocks = defineCheck(
  { id: 'atomic-blocks', label: 'Atomic Blocks', weight: 1, writingType: 'blog', notApplicable },
  (_piece, draft) => {
    const leads = readSections(draft).map((section) => countWords(readLeadParagraph(section)));
    if (leads.length === 0) {
      return {
        status: 'fail',
        score: 0,
        message: 'No H2 sections found — no atomic structure to measure',
      };
    }
    // A section without an opening paragraph has a lead of 0 words, which is not short but absent,
    // and so does not count.
    const atomic = leads.filter((words) => words > 0 && words <= LONGEST_ATOMIC_LEAD).length;
    const message = `${atomic} of ${countOf(leads.length, 'H2 section')} have atomic-shaped leads (≤${LONGEST_ATOMIC_LEAD} words)`;
    if (atomic === 0) return { status: 'fail', score: 0, message };
    // Exactly half is enough to pass: 2 of 4 passes, 1 of 3 warns.
    if (atomic / leads.length < 0.5) return { status: 'warn', score: 0.5, message };
    return { status: 'pass', score: 1, message };
  },
);

export const checkSnippetCandidate = defineCheck(
  { id: 'snippet-candidate', label: 'Snippet Candidate', weight: 1, writingType: 'blog', notApplicable },
  (_piece, draft) => {
    const leads = readSections(draft)
      .map((section) => countWords(readLeadParagraph(section)))
      .filter((words) => words > 0);
    // For an empty list Math.min gives Infinity. The check that follows returns before that value
    // can reach a message.
    const best = Math.min(...leads);
    if (leads.length === 0) {
      return { status: 'warn', score: 0.5, message: 'No H2 first-paragraphs found to evaluate' };
    }
    // One short lead is enough: with leads of 120 and 65 words the best is 65, and the check
    // passes.
    if (best <= LONGEST_SNIPPET) {
      return {
        status: 'pass',
        score: 1,
        message: `Shortest H2 lead is ${best} words (≤${LONGEST_SNIPPET} — snippet-ready)`,
      };
    }
    return {
      status: 'warn',
      score: 0.5,
      message: `Shortest H2 lead is ${best} words (>${LONGEST_SNIPPET} — verbose for snippet extraction)`,
    };
  },
);
