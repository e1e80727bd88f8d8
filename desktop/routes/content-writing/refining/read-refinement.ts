import { isRecord, type JsonRecord, listOf, textOf } from '../../../../src/shared/records.js';
import type { RefinerHistoryEntry, RefinerSuggestion } from '../../../../src/shared/writing-steps.js';

type Refinement = RefinerHistoryEntry['result'];

export function readRefinement(answer: JsonRecord, draft: string): Refinement {
  const suggestions = listOf(answer.suggestions).filter(isRecord) as RefinerSuggestion[];
  const written = textOf(answer.revisedDraft);
  // Small models cannot write a whole article again, but their suggestions say what to change.
  const revised = written.trim() ? written : applySuggestions(draft, suggestions);
  return {
    assessment: textOf(answer.assessment),
    suggestions,
    revisedDraft: revised,
    revisedDraftFallback: revised === draft && !written.trim(),
  };
}

/** Only passages that stand in the draft exactly once: a guess could change another sentence. */
function applySuggestions(draft: string, suggestions: RefinerSuggestion[]): string {
  return suggestions.reduce((text, { original, suggested }) => {
    if (typeof original !== 'string' || typeof suggested !== 'string' || !original.trim()) return text;
    const parts = text.split(original);
    return parts.length === 2 ? parts.join(suggested) : text;
  }, draft);
}
