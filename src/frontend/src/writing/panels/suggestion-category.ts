import { ownValue, textOf } from '#shared/values/unknown-values.js';
import type { RefinerSuggestion } from '#shared/writing/writing-steps.js';

const SUGGESTION_CATEGORY_LABELS: Record<string, string> = {
  fact_check: 'Fact Check',
  tone: 'Tone',
  llm_ism: 'AI-isms',
  structural: 'Structural',
  knowledge_alignment: 'Knowledge Alignment',
  other: 'Other',
};

/** Models also think of categories that nobody has named yet. */
export function suggestionCategoryLabel(key = ''): string {
  const words = key
    .split(/[_\s-]+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase());
  return ownValue(SUGGESTION_CATEGORY_LABELS, key) ?? (words.join(' ').trim() || 'Other');
}

export type Suggestion = Record<'type' | 'severity' | 'reason' | 'original' | 'suggested', string>;

/** Models leave fields out, or write something else than text into them. */
export function readSuggestion(suggestion: RefinerSuggestion): Suggestion {
  const { type, severity, reason, original, suggested } = suggestion;
  return {
    type: textOf(type),
    severity: textOf(severity),
    reason: textOf(reason).trim(),
    original: textOf(original).trim(),
    suggested: textOf(suggested).trim(),
  };
}

/** By their type, in the order in which the types first appear. Those that say nothing are left out. */
export function groupSuggestions(suggestions: RefinerSuggestion[]): [type: string, Suggestion[]][] {
  const groups = new Map<string, Suggestion[]>();
  for (const suggestion of suggestions.map(readSuggestion)) {
    const { type, reason, original, suggested } = suggestion;
    if (reason || original || suggested) groups.set(type, [...(groups.get(type) ?? []), suggestion]);
  }
  return [...groups];
}
