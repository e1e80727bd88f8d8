import { GREY } from '#lib/ui/tinted-badge.js';
import { ownValue } from '#shared/values/unknown-values.js';

/** `why` says it in a sentence, where the label alone doesn't. */
type Reason = { label: string; color: string; why?: string };

const RED = 'var(--color-bad)';
const UNKNOWN: Reason = { label: 'Unknown', color: GREY };

/** Why a memory was set aside. */
const REASONS: Record<string, Reason> = {
  too_short: { label: 'Too Short', color: RED },
  object_artifact: {
    label: 'Unreadable',
    color: RED,
    why: 'In place of its text stands “[object Object]”',
  },
  empty: { label: 'Empty', color: RED },
  single_word: { label: 'Single Word', color: RED },
  duplicate: { label: 'Duplicate', color: 'var(--color-violet)', why: 'A newer memory says the same' },
  orphan_edge: { label: 'Orphan Edge', color: 'var(--color-grok)', why: 'A link to a memory that is gone' },
  llm_scored: { label: 'LLM Scored', color: 'var(--color-sun)', why: 'A model found nothing lasting in it' },
  deleted: { label: 'Deleted', color: GREY, why: 'By you' },
  profile_reset: { label: 'Profile Emptied', color: GREY, why: 'From before you emptied this profile' },
  unknown: UNKNOWN,
};

/** Always in the same order, so that a filter stays where it was when the counts change. */
export function sortReasons(reasons: readonly string[]): string[] {
  const order = Object.keys(REASONS);
  const placeOf = (reason: string) => (order.includes(reason) ? order.indexOf(reason) : order.length);
  return [...reasons].sort((a, b) => placeOf(a) - placeOf(b));
}

export function describeReason(reason: string): Reason {
  return ownValue(REASONS, reason) ?? UNKNOWN;
}
