import { useEffect, useState } from 'react';
import type { ExportPreview, ExportPreviewRequest } from '../../../shared/claude-code-export.js';
import { sendJson } from '../lib/api.js';
import { useForm } from '../lib/forms/use-form.js';
import { useAttempts } from '../lib/use-attempts.js';

export type Filters = { categories: string[]; includeLumora: boolean };
export type PreviewState = ReturnType<typeof useExportPreview>;

const NO_FILTERS: Filters = { categories: [], includeLumora: true };

/** The text to export with the user's edits, and the filters that it was made with. */
export function useExportPreview() {
  const [preview, setPreview] = useState<Partial<ExportPreview>>({});
  const form = useForm({ name: 'claude-code-export', stored: { text: preview.markdown ?? '' } });
  const [applied, setApplied] = useState(NO_FILTERS);
  const [selected, setSelected] = useState(NO_FILTERS);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  /** `keepsEdits` is for when the user has asked for something else. */
  const load = ({ categories, includeLumora }: Filters, { keepsEdits = false } = {}) =>
    attempt({ otherwise: 'Preview failed: {status}' }, async () => {
      const body: ExportPreviewRequest = { redactionCategories: categories, includeLumora };
      const answer = await sendJson<Partial<ExportPreview>>('POST', '/api/export/claude-code/preview', body);
      if (!keepsEdits) form.forget();
      setPreview((before) => ({
        ...answer,
        redactionVocabulary: answer?.redactionVocabulary ?? before.redactionVocabulary,
      }));
      setApplied({
        categories: answer?.meta?.redactionCategoriesApplied ?? [],
        includeLumora: answer?.meta?.includeLumoraApplied !== false,
      });
    });

  // biome-ignore lint/correctness/useExhaustiveDependencies: what comes later, the user asks for
  useEffect(() => void load(NO_FILTERS, { keepsEdits: true }), []);

  return {
    ...preview,
    text: form.values.text,
    setText: (text: string) => form.change({ text }),
    isEdited: form.isChanged,
    applied,
    selected,
    setSelected,
    isChanged: !isSame(selected, applied),
    load,
    /** There is nothing to see yet. */
    isLoading: !preview.meta && !error,
    isRefreshing: isRunning() && preview.meta !== undefined,
    error,
  };
}

function isSame(one: Filters, other: Filters): boolean {
  const sort = ({ categories }: Filters) => categories.toSorted().join();
  return one.includeLumora === other.includeLumora && sort(one) === sort(other);
}
