import { useEffect, useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { getJson, sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type {
  ExportPreview,
  ExportPreviewRequest,
  ExportStalenessAnswer,
} from '#shared/exports/claude-code-export.js';
import { splitAtBlock, type TextParts } from '#shared/texts/generated-block.js';
import { exportFilters, type Filters, isSameFilters } from './export-filters.js';

export type PreviewState = ReturnType<typeof useExportPreview>;

/** The text to export with the user's edits, and the filters that it was made with. */
export function useExportPreview() {
  const [preview, setPreview] = useState<Partial<ExportPreview>>({});
  const { block, before, after } = splitText(preview.markdown);
  const generated = useForm({ name: 'claude-code-block', stored: { block } });
  // Apart from the rest, as no new block may cost the user a line of their own.
  const surroundings = useForm({ name: 'claude-code-surroundings', stored: { before, after } });
  const [filters, setFilters] = useState(exportFilters.read);
  useEffect(() => exportFilters.keep(filters), [filters]);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const text = surroundings.values.before + generated.values.block + surroundings.values.after;

  /** `keepsEdits` is for when the user has asked for something else. */
  const load = ({ categories, includeLumora }: Filters, { keepsEdits = false } = {}) =>
    attempt({ otherwise: 'Preview failed: {status}' }, async () => {
      const body: ExportPreviewRequest = { redactionCategories: categories, includeLumora };
      const answer = await sendJson<Partial<ExportPreview>>('POST', '/api/export/claude-code/preview', body);
      if (!keepsEdits) generated.forget();
      setPreview((before) => ({
        ...answer,
        redactionVocabulary: answer?.redactionVocabulary ?? before.redactionVocabulary,
      }));
      const applied = {
        categories: answer?.meta?.redactionCategoriesApplied ?? [],
        includeLumora: answer?.meta?.includeLumoraApplied !== false,
      };
      setFilters(({ selected }) => ({ applied, selected }));
    });

  // biome-ignore lint/correctness/useExhaustiveDependencies: what comes later, the user asks for
  useEffect(() => void load(filters.applied, { keepsEdits: true }), []);

  function setText(text: string): void {
    const parts = splitText(text);
    generated.change({ block: parts.block });
    surroundings.change({ before: parts.before, after: parts.after });
  }

  /** The user's own lines lie in a file now, and will come from there. */
  async function noteSaved(saved: string): Promise<void> {
    const { before, after } = splitText(saved);
    surroundings.settle();
    setPreview((known) => ({ ...known, markdown: before + splitText(known.markdown).block + after }));
    // Without an answer, the next look at the screen tells how things stand.
    const news = await getJson<ExportStalenessAnswer>('/api/export/claude-code/staleness').catch(() => null);
    if (news) setPreview((known) => ({ ...known, ...news }));
  }

  return {
    ...preview,
    text,
    setText,
    noteSaved,
    /** In the part that is put together anew. */
    isEdited: generated.isChanged,
    ...filters,
    setSelected: (selected: Filters) => setFilters(({ applied }) => ({ applied, selected })),
    isChanged: !isSameFilters(filters.selected, filters.applied),
    load,
    /** There is nothing to see yet. */
    isLoading: !preview.meta && !error,
    isRefreshing: isRunning() && preview.meta !== undefined,
    error,
  };
}

/** Parts the generated text from what the user wrote around it. Without its two marks, all of it is generated. */
function splitText(text = ''): TextParts {
  return splitAtBlock(text) ?? { before: '', block: text, after: '' };
}
