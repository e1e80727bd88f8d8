/*
 * Draws the two controls that narrow the search results, by kind and by source. Both take what
 * `narrowResults` returned and keep no state: a choice goes out through `onNarrow` as a complete
 * pair of kind and source. The empty string stands for all in either.
 */
import { Choice } from '#lib/ui/choice.js';
import { Select } from '#lib/ui/select.js';
import { sourceDisplayName } from '#lib/words/source-names.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { Narrowed } from './kept-search.js';
import type { narrowResults } from './narrow-results.js';

/**
 * A kind without an entry here is labelled by `sourceDisplayName`.
 */
const KIND_LABELS: Record<string, string> = {
  conversation: 'Conversations',
  memo: 'Memos',
  document: 'Documents',
  'notebook page': 'Notebook',
  keystone: 'Keystones',
  post: 'Posts',
  note: 'Notes',
  decision: 'Decisions',
  'to-do': 'To-dos',
  idea: 'Ideas',
  article: 'Articles',
};

type ResultFiltersProps = ReturnType<typeof narrowResults> & { onNarrow: (next: Narrowed) => void };

/** Narrows the results to one kind. */
export function KindFilter({ kinds, kind, onNarrow }: ResultFiltersProps) {
  if (kinds.length < 2) return null;
  // A new kind clears the source, because sources are counted within a kind and the old one may
  // not occur in the new.
  return (
    <div className="border-line border-b px-3 py-2">
      <Choice
        label="Kind"
        isLabelHidden
        value={kind}
        onChange={(next) => onNarrow({ kind: next, source: '' })}
        options={[
          { value: '', label: 'All' },
          ...kinds.map(({ value, count }) => ({
            value,
            label: ownValue(KIND_LABELS, value) ?? sourceDisplayName(value),
            count,
          })),
        ]}
      />
    </div>
  );
}

/** Narrows them to one of the places that they come from. */
export function SourceFilter({ sources, kind, source, onNarrow }: ResultFiltersProps) {
  // "other" is no longer among the sources, so results from claude and from nowhere in particular
  // leave one entry and no list.
  if (sources.length < 2) return null;
  return (
    <Select
      label="Source"
      isLabelHidden
      isSmall
      className="w-32"
      value={source}
      onChange={(next) => onNarrow({ kind, source: next })}
      options={[
        { value: '', label: 'All sources' },
        ...sources.map(({ value, count }) => ({
          value,
          label: sourceDisplayName(value),
          detail: count?.toLocaleString(),
        })),
      ]}
    />
  );
}
