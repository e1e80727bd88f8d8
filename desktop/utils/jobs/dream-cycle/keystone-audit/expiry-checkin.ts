/*
 * Holds the parts of a check-in that need no model or storage: choosing the keystones that are
 * due, writing the prompt for one of them, and reading the verdict from the answer. The prompt
 * asks for fixed keys and verdict words, which the parser looks for again, so the two must change
 * together.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseModelJson } from '../../../models/model-output/parse-model-json.js';
import {
  clip,
  clipField,
  listActiveKeystones,
  listStatements,
  readDate,
  writeStatements,
} from './truth-inputs.js';

export type CheckinVerdict = {
  verdict: (typeof VERDICTS)[number];
  /** Empty where there is none, like the quote. */
  revisedClaim: string;
  evidence: { quote: string; date: string | null };
};

export const MAX_CHECKINS_PER_RUN = 3;

/**
 * The type of `verdict` is derived from this list, and the parser accepts nothing else. A new word
 * must be added to the prompt as well.
 */
const VERDICTS = ['still_true', 'contradicted', 'unclear'] as const;

const SYSTEM_TEXT = `A curated claim about a person has passed the review date that its author set. You judge whether the person's recent statements confirm it, contradict it, or say nothing decisive.

Answer with one JSON object alone, without any prose, with these keys:
- "verdict": one of "still_true", "contradicted", "unclear"
- "revised_claim": only when contradicted, the corrected claim in one or two sentences
- "evidence_quote": a verbatim excerpt that supports the verdict, or an empty text
- "evidence_date": the date of that statement, YYYY-MM-DD, or an empty text

Be conservative: "contradicted" needs the person's own words in direct conflict with the claim. A claim that the statements do not mention is "unclear", not "contradicted".`;

/** Those whose review date has come, the longest overdue first. `today` is a date such as 2026-05-01. */
export function selectExpiringKeystones(
  keystones: unknown,
  today: string,
  { limit = MAX_CHECKINS_PER_RUN }: { limit?: number } = {},
): Keystone[] {
  // Dates written YYYY-MM-DD sort as text in the order of time, so no parsing is needed: with
  // `today` 2026-05-01, a review date of 2026-05-01 is due and 2026-05-02 is not. Those without a
  // date are left out, as an empty text would otherwise count as long overdue.
  return listActiveKeystones(keystones)
    .map((keystone) => ({ keystone, reviewDate: textOf(keystone.stale_after) }))
    .filter(({ reviewDate }) => reviewDate !== '' && reviewDate <= today)
    .sort((a, b) => Number(a.reviewDate > b.reviewDate) - Number(a.reviewDate < b.reviewDate))
    .slice(0, limit)
    .map(({ keystone }) => keystone);
}

export function buildCheckinPrompt(keystone: Keystone, statements: unknown) {
  const user = `CLAIM UNDER REVIEW (stale_after ${keystone.stale_after}):
"${clip(keystone.content, 300)}"

RECENT STATEMENTS BY THE PERSON:
${writeStatements(listStatements(statements)) || '(none found)'}`;
  return { system: SYSTEM_TEXT, user };
}

/** Whatever the model wrote, in doubt it is `unclear`. */
export function parseCheckinVerdict(answer: unknown): CheckinVerdict {
  // A claim is read whatever the verdict says, so callers must look at both before they use it.
  const { verdict, revised_claim, evidence_quote, evidence_date } = recordOf(parseModelJson(textOf(answer)));
  return {
    verdict: VERDICTS.find((known) => known === verdict) ?? 'unclear',
    revisedClaim: clipField(revised_claim, 400),
    evidence: { quote: clipField(evidence_quote, 300), date: readDate(evidence_date) },
  };
}
