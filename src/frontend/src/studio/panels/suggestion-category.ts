import { ownValue } from '../../../../shared/records.js';
import type { RefinerSuggestion } from '../../../../shared/writing-steps.js';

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

/** By their type, in the order in which the types first appear. Those that say nothing are left out. */
export function groupSuggestions(suggestions: RefinerSuggestion[]): [string, RefinerSuggestion[]][] {
  const groups = new Map<string, RefinerSuggestion[]>();
  for (const suggestion of suggestions) {
    const { type, reason, original, suggested } = suggestion;
    if (![reason, original, suggested].some((text) => text?.trim())) continue;
    const key = type || 'other';
    groups.set(key, [...(groups.get(key) ?? []), suggestion]);
  }
  return [...groups];
}
