/*
 * Counts stock phrases in a draft and judges them by their density, so that a few in a long text
 * weigh less than the same number in a short one. A table of patterns gives the hits, from which
 * come both the total and the names shown to the user. No hit passes, some hits warn, and a high
 * rate per thousand words fails.
 */
import { countOf } from '#shared/texts/count-of.js';
import { countWords } from '#shared/texts/count-words.js';
import { defineCheck } from './define-check.js';

/** Phrases by which readers know a text that a model wrote without care. Those of one kind stand together. */
const LLM_ISM_PATTERNS = [
  /\bdelve into\b/gi,
  /\bin today'?s fast-paced world\b/gi,
  /\bit'?s important to note\b/gi,
  /\bnavigate the complexities\b/gi,
  /\brich tapestry\b/gi,
  /\bever-evolving landscape\b/gi,
  /\bunlock the (?:power|potential|secrets)\b/gi,
  /\bgame-changer\b/gi,
  /\bharness the power of\b/gi,
  /\bcrucial to understand\b/gi,
  /\bmoreover\b/gi,
  /\bfurthermore\b/gi,
  /\badditionally\b/gi,
  /\bplethora of\b/gi,
  /\bsynergy\b/gi,
  /\blean\b/gi,
  /\bleverage(?: the)?\b/gi,
  /\bat the end of the day\b/gi,
  /\bdive deep(?:er)? into\b/gi,
  /\bmyriad\b/gi,
  /\btestament to\b/gi,
  /\bjourney(?: into| through| of)\b/gi,
  /\bload-bearing\b/gi,

  /\bexactly right\b/gi,

  // What something is not, followed by what it is.
  /\b(?:it'?s|that'?s|this is|we'?re|they'?re|you'?re)\s+not\s+(?:just\s+)?[^,.;—-]{1,40}[,;—-]\s*(?:it'?s|that'?s|this is|we'?re|they'?re|you'?re)\b/gi,
  /\bnot just\b.{1,60}\bbut\b/gi,
  /\bnot only\b.{1,60}\bbut also\b/gi,

  /\bat its core\b/gi,
  /\bin the realm of\b/gi,
  /\bin the world of\b/gi,
  /\bin the heart of\b/gi,

  /\bnestled\b/gi,
  /\bunderscore(?:s|d)?\b/gi,
  /\bpivotal\b/gi,
  /\bmeticulous(?:ly)?\b/gi,
  /\bseamless(?:ly)?\b/gi,
  /\bgroundbreaking\b/gi,
  /\bcutting-edge\b/gi,
  /\bparadigm shift\b/gi,

  /\bnow more than ever\b/gi,
  /\bin essence\b/gi,
  /\bit'?s no secret that\b/gi,
  /\blet'?s face it\b/gi,
  /\bhere'?s the thing\b/gi,
  /\blet'?s break (?:it|this) down\b/gi,
  /\bit'?s worth noting\b/gi,
  /\bworth noting that\b/gi,

  /\b(?:deep dive|let'?s dive in(?:to)?)\b/gi,
];

const SHOWN_PATTERNS = 4;
const SHOWN_PATTERN_LENGTH = 30;
/**
 * Measured in hits per thousand words, not in hits. Reaching the number exactly is enough to fail.
 */
const TOO_MANY = 3;

/**
 * The definition names no writingType, unlike the checks made for blog posts or press releases
 * alone.
 */
export const checkLlmIsms = defineCheck({ id: 'llm-isms', label: 'LLM-isms', weight: 1 }, (_piece, draft) => {
  // The name shown to the user comes from the pattern itself, so a new pattern needs no label: the
  // boundary marks are removed first, then the rest is cut to 30 characters. One passage can count
  // under two patterns, as "it's worth noting that" does.
  const hits = LLM_ISM_PATTERNS.map((pattern) => ({
    name: pattern.source.replaceAll('\\b', '').slice(0, SHOWN_PATTERN_LENGTH),
    count: draft.match(pattern)?.length ?? 0,
  })).filter(({ count }) => count > 0);
  const total = hits.reduce((sum, { count }) => sum + count, 0);
  if (total === 0) return { status: 'pass', score: 1, message: 'Clean — no clichéd LLM-isms detected' };
  // People use such phrases too: only many for the length of a text tell anything.
  const perThousandWords = total / Math.max(1, countWords(draft) / 1000);
  // Texts under 1000 words are treated as if they had 1000, so one phrase in a short note does not
  // fail it: 2 hits in 200 words give 2, a warning, not 10. In a longer text, 6 hits in 1500 words
  // give 4 and fail, while 3 give 2 and warn.
  if (perThousandWords >= TOO_MANY) {
    return {
      status: 'fail',
      score: 0.2,
      message: `${total} clichés detected — voice may be reading as generic AI`,
    };
  }
  const names = hits.slice(0, SHOWN_PATTERNS).map(({ name }) => name);
  const more = hits.length > SHOWN_PATTERNS ? '…' : '';
  return {
    status: 'warn',
    score: 0.6,
    message: `${countOf(total, 'cliché')} detected: ${names.join(', ')}${more}`,
  };
});
