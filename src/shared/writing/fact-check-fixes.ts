/*
 * Turns the findings of a fact check into one list of corrections, keeping those with a
 * replacement text and an accepted status. Lists and fields are read as unchecked data, so a value
 * of the wrong kind drops out instead of throwing.
 */
import { isRecord, listOf, textOf } from '../values/unknown-values.js';
import type { FactCheckFinding, FactCheckOutput } from './writing-steps.js';

export type FactCheckFix = FactCheckFinding & { lane: 'source' | 'web'; suggestedFix: string };

const HARD_FLAGS = ['source-contradicted', 'web-contradicted'];
const SOFT_FLAGS = ['source-silent', 'web-inconclusive'];

/** The corrections that can be made. Not every flagged claim has one. */
export function collectFixes(
  { scopeClaims, statClaims }: FactCheckOutput['findings'],
  includeSoftFlags: boolean,
): FactCheckFix[] {
  const statuses = includeSoftFlags ? [...HARD_FLAGS, ...SOFT_FLAGS] : HARD_FLAGS;
  const collect = (lane: FactCheckFix['lane'], findings: FactCheckFinding[]) =>
    listOf(findings)
      .filter(isRecord)
      .flatMap((finding) => {
        const suggestedFix = textOf(finding.suggestedFix);
        // A missing status becomes an empty text, which neither list of flags holds.
        return suggestedFix && statuses.includes(textOf(finding.status))
          ? [{ ...(finding as FactCheckFinding), suggestedFix, lane }]
          : [];
      });
  // Source fixes come first, each lane in the order of its findings.
  return [...collect('source', scopeClaims), ...collect('web', statClaims)];
}
