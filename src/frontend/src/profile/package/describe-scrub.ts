/*
 * Turns the status of a privacy scrub into a sentence for the user, and tells apart a scrub that
 * failed from one that found nothing. Counted changes are looked at first, then the reason, so a
 * status with both is told as a change.
 */
import { countOf } from '#lib/words/count-of.js';
import type { ScrubStatus } from '#shared/profile/profile.js';
import { ownValue } from '#shared/values/unknown-values.js';

const REASONS: Record<string, string> = {
  no_llm_configured: 'No LLM provider configured — scrub was requested but skipped.',
  empty_response: 'LLM returned an empty response.',
  no_long_strings: 'No long-form strings in the profile to scan.',
};

/** Whether nobody has looked for what was to be taken out. */
export function hasScrubFailed({ attempted, reason = '' }: ScrubStatus): boolean {
  // Matches beginnings, since llm_error carries its message behind a colon. The reasons
  // nothing_flagged and no_long_strings are not among them: there the scrub had its look or had
  // nothing to look at.
  return attempted && /^(?:no_llm_configured|empty_response|llm_error)/.test(reason);
}

/** What the privacy scrub did to a package, or why it did nothing. */
export function describeScrub(status: ScrubStatus): { isChanged: boolean; text: string; advice?: string } {
  const { scanned = 0, scrubbed = 0, reason = '' } = status;
  const { terms, replacements } = countSwept(status);
  if (scrubbed > 0 || replacements > 0) {
    const rewritten = `${countOf(scrubbed, 'string')} rewritten in place`;
    const swept = `${countOf(replacements, 'additional replacement')} across ${countOf(terms, 'term')}`;
    return { isChanged: true, text: `${rewritten}; ${swept} via consistency sweep.` };
  }
  if (reason === 'nothing_flagged') {
    return {
      isChanged: false,
      text: `${scanned} string(s) scanned; LLM did not flag anything for redaction under the selected categories.`,
      advice:
        'If this seems wrong, review the exported file manually — the LLM may have judged the content too narrative / non-specific to redact under the selected categories.',
    };
  }
  if (!reason) {
    return {
      isChanged: false,
      text: 'No redactions applied.',
      advice: 'The model found nothing of that kind in your profile. Read it once more before you send it.',
    };
  }
  // Drops the first colon and keeps later ones: 'llm_error:timed out: 30 s' leaves 'timed out: 30
  // s'. The s flag lets the message run over several lines.
  const failure = /^llm_error:?(.*)/s.exec(reason);
  const text = failure ? `LLM error: ${failure[1]}` : (ownValue(REASONS, reason) ?? 'No redactions applied.');
  return { isChanged: false, text };
}

/** The model also names terms that stand nowhere. Beside the list of what was taken out, only the others count. */
function countSwept(status: ScrubStatus): { terms: number; replacements: number } {
  const { removed, consistency_sweep_terms = 0, consistency_sweep_replacements = 0 } = status;
  if (!removed) return { terms: consistency_sweep_terms, replacements: consistency_sweep_replacements };
  // An entry with a sweptCount of 0 was not touched by the sweep. Counts of 3 and 0 therefore make
  // 1 term and 3 replacements.
  const swept = removed.filter(({ sweptCount }) => sweptCount > 0);
  return {
    terms: swept.length,
    replacements: swept.reduce((total, { sweptCount }) => total + sweptCount, 0),
  };
}
