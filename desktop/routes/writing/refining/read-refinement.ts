/*
 * Turns the model's parsed answer into a `Revision` that always has a draft: the written one, the
 * present one with the suggestions applied, or the present one as it is.
 */
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { SourceItem } from '#shared/writing/writing.js';
import type { RefinerSuggestion, Revision } from '#shared/writing/writing-steps.js';
import { isLocalModelId } from '../../../utils/models/model-id/model-id.js';
import { wordsOf } from '../../../utils/models/model-output/field-text.js';
import { replaceOnce } from '../draft-text/replace-once.js';
import { nameSources } from '../prompt-blocks/name-sources.js';

export function readRefinement(
  answer: JsonRecord,
  { draft, sources, model }: { draft: string; sources: SourceItem[]; model: string | null },
): Revision {
  const assessment = nameSources(textOf(answer.assessment), sources);
  // Entries that are not objects are dropped; the fields of the others are not checked here,
  // whatever the cast says.
  const suggestions = (listOf(answer.suggestions).filter(isRecord) as RefinerSuggestion[]).map(
    (suggestion) => ({
      ...suggestion,
      ...(suggestion.reason && { reason: nameSources(wordsOf(suggestion.reason), sources) }),
    }),
  );
  const written = textOf(answer.revisedDraft);
  if (written.trim()) {
    return { assessment, suggestions, revisedDraft: written, revisedDraftFallback: false };
  }
  // Local models rarely manage to write a whole article again, but their suggestions say what to change.
  const revisedDraft = model && isLocalModelId(model) ? applySuggestions(draft, suggestions) : draft;
  // The flag is also true for a local model when no suggestion changed anything.
  return { assessment, suggestions, revisedDraft, revisedDraftFallback: revisedDraft === draft };
}

function applySuggestions(draft: string, suggestions: RefinerSuggestion[]): string {
  // Each edit works on the text that the one before it left. A passage that `replaceOnce` cannot
  // replace is skipped, and the rest still apply.
  return suggestions.reduce(
    (text, { original, suggested }) => replaceOnce(text, original, suggested) ?? text,
    draft,
  );
}
