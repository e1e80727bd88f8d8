import { useEffect, useState } from 'react';
import type { ExportPreview, ExportPreviewRequest } from '../../../shared/claude-code-export.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { ApiError, sendJson } from '../lib/api.js';

export type Filters = { categories: string[]; includeLumora: boolean };
export type PreviewState = ReturnType<typeof useExportPreview>;

const MODEL_FAILED = 502;
const NO_FILTERS: Filters = { categories: [], includeLumora: true };

/** What the server has answered, and its text as the user has edited it. */
type Draft = Partial<ExportPreview> & { text: string };

/** The text to export with the user's edits, and the filters that it was made with. */
export function useExportPreview() {
  const [draft, setDraft] = useState<Draft>({ text: '' });
  const [applied, setApplied] = useState(NO_FILTERS);
  const [selected, setSelected] = useState(NO_FILTERS);
  const [isBusy, setIsBusy] = useState(true);
  const [error, setError] = useState<string | null>(null);

  /** `keepsEdits` is for when the user has asked for something else. */
  async function load({ categories, includeLumora }: Filters, { keepsEdits = false } = {}): Promise<void> {
    setIsBusy(true);
    setError(null);
    try {
      const body: ExportPreviewRequest = { redactionCategories: categories, includeLumora };
      const answer = await sendJson<Partial<ExportPreview>>('POST', '/api/export/claude-code/preview', body);
      const markdown = answer?.markdown ?? '';
      setDraft((before) => ({
        ...answer,
        markdown,
        text: keepsEdits && isEdited(before) ? before.text : markdown,
        redactionVocabulary: answer?.redactionVocabulary ?? before.redactionVocabulary,
      }));
      setApplied({
        categories: answer?.meta?.redactionCategoriesApplied ?? [],
        includeLumora: answer?.meta?.includeLumoraApplied !== false,
      });
    } catch (error) {
      // The model's trouble with the filters is told in words that help.
      const isUnexplained = error instanceof ApiError && error.status !== MODEL_FAILED;
      setError(isUnexplained ? `Preview failed: ${error.status}` : errorMessage(error));
    } finally {
      setIsBusy(false);
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what comes later, the user asks for
  useEffect(() => void load(NO_FILTERS), []);

  return {
    ...draft,
    setText: (text: string) => setDraft((before) => ({ ...before, text })),
    isEdited: isEdited(draft),
    applied,
    selected,
    setSelected,
    isChanged: !isSame(selected, applied),
    load,
    /** There is nothing to see yet. */
    isLoading: isBusy && !draft.meta,
    isRefreshing: isBusy && draft.meta !== undefined,
    error,
  };
}

function isEdited({ text, markdown = '' }: Draft): boolean {
  return text !== markdown;
}

function isSame(one: Filters, other: Filters): boolean {
  const sort = ({ categories }: Filters) => categories.toSorted().join();
  return one.includeLumora === other.includeLumora && sort(one) === sort(other);
}
