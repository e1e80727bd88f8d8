import { ownValue } from '../../../shared/unknown-values.js';
import { GREY } from '../lib/ui/tinted-badge.js';

type ReasonLook = { label: string; color: string };

const RED = 'var(--color-bad)';
const UNKNOWN: ReasonLook = { label: 'Unknown', color: GREY };

/** Why the nightly run has set a memory aside. */
const REASONS: Record<string, ReasonLook> = {
  too_short: { label: 'Too Short', color: RED },
  object_artifact: { label: '[object Object]', color: RED },
  empty: { label: 'Empty', color: RED },
  single_word: { label: 'Single Word', color: RED },
  duplicate: { label: 'Duplicate', color: 'var(--color-violet)' },
  orphan_edge: { label: 'Orphan Edge', color: 'var(--color-grok)' },
  llm_scored: { label: 'LLM Scored', color: 'var(--color-sun)' },
  profile_reset: { label: 'Profile Emptied', color: GREY },
  unknown: UNKNOWN,
};

export function describeReason(reason: string): ReasonLook {
  return ownValue(REASONS, reason) ?? UNKNOWN;
}
