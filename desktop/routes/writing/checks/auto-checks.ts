/*
 * Scores a writing piece and puts the result into words for a model. The draft is converted once
 * and the same Markdown goes to each check, whose weighted scores make up the overall figure. The
 * formatter then sorts that scorecard into failing, warning and passing checks.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import type { AutoCheckScorecard } from '#shared/writing/writing-steps.js';
import { readDraft } from './checked-draft.js';
import { checkRelatedKeywords, checkTargetKeyword } from './keyword-checks.js';
import { checkInterlinks, checkSourcesCited } from './link-checks.js';
import { checkAttributedQuotes, checkDateline, checkPufferyWords } from './press-release-checks.js';
import { checkLlmIsms } from './stock-phrases.js';
import {
  checkAtomicBlocks,
  checkH2Structure,
  checkSnippetCandidate,
  checkWordCount,
} from './structure-checks.js';
import { checkTitleCasing, checkTitleLength } from './title-checks.js';

/**
 * This order is also the order of the results and of the lines within each group of the prompt.
 */
const CHECKS = [
  checkWordCount,
  checkTitleLength,
  checkTitleCasing,
  checkH2Structure,
  checkAtomicBlocks,
  checkSnippetCandidate,
  checkTargetKeyword,
  checkRelatedKeywords,
  checkInterlinks,
  checkSourcesCited,
  checkLlmIsms,
  checkDateline,
  checkAttributedQuotes,
  checkPufferyWords,
];

const INLINE_IMAGE = /data:image\/[\w.+-]+;base64,[\w+/=]+/g;

/** What a careful editor would look at first, measured without a model. */
export function runAutoChecks(piece: WritingPiece): AutoCheckScorecard {
  // Megabytes in which there is nothing to read.
  const draft = readDraft({ draft: (piece.draft ?? '').replace(INLINE_IMAGE, 'data:') });
  // Handing the draft over spares the checks from converting it again; the piece itself still
  // holds the unconverted one.
  const checks = CHECKS.map((check) => check(piece, draft));
  const weight = checks.reduce((sum, check) => sum + check.weight, 0);
  const score = checks.reduce((sum, check) => sum + check.score * check.weight, 0);
  // Scores of 1 and 0.5 with weights of 1 and 0.5 give 1.25 of 1.5, so 83. Without any weight
  // there is nothing to divide by, and the prompt says n/a.
  return { checks, overall: weight > 0 ? Math.round((100 * score) / weight) : null };
}

/** For the model that suggests improvements. */
export function formatAutoChecksForPrompt({ checks, overall }: AutoCheckScorecard): string {
  // An empty group gives no lines at all, so its heading and the blank line before it disappear
  // too.
  const list = (status: string, heading: string, mark: string) => {
    const found = checks.filter((check) => check.status === status);
    return found.length > 0
      ? ['', heading, ...found.map(({ label, message }) => `  ${mark} ${label}: ${message}`)]
      : [];
  };
  // Checks with the status na fall into none of the three groups and stay out of the prompt.
  const passing = checks.filter((check) => check.status === 'pass').map(({ label }) => label);
  return [
    `Overall auto-check score: ${overall ?? 'n/a'}/100`,
    ...list('fail', 'FAILING CHECKS — must address with suggestions:', '✗'),
    ...list('warn', 'WARNING CHECKS — should address if possible:', '⚠'),
    ...(passing.length > 0 ? ['', `PASSING (${passing.length}): ${passing.join(', ')}`] : []),
  ].join('\n');
}
