import { Choice } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { SearchField } from '#lib/ui/search-field.js';
import { Select } from '#lib/ui/select.js';
import type { ArchivedMemories } from '#shared/memory/archived-memories.js';
import { describeReason, sortReasons } from './archive-reasons.js';

export type ArchiveFilter = { reason: string; type: string; text: string };

export const NO_FILTER: ArchiveFilter = { reason: '', type: '', text: '' };

type ArchiveFiltersProps = {
  filter: ArchiveFilter;
  facets: ArchivedMemories['facets'];
  /** Where a text is searched for: how many of each kind hold it. */
  found: ArchivedMemories['found'];
  onChange: (filter: ArchiveFilter) => void;
};

export function ArchiveFilters({ filter, facets, found = facets, onChange }: ArchiveFiltersProps) {
  const isSet = Object.values(filter).some(Boolean);
  // The chosen one stays in sight, also when its last memory is gone.
  const reasons = sortReasons(withChosen(Object.keys(facets.reasons), filter.reason));
  const types = withChosen(Object.keys(facets.types), filter.type).sort();
  const total = Object.values(found.reasons).reduce((sum, count) => sum + count, 0);
  return (
    <FilterBar label="Filter the archive" onReset={isSet ? () => onChange(NO_FILTER) : undefined}>
      <SearchField
        label="Search the archive"
        value={filter.text}
        onChange={(text) => onChange({ ...filter, text })}
        className="flex-1"
      />
      {(types.length > 1 || filter.type) && (
        <Select
          label="Kind"
          isLabelHidden
          className="w-52"
          value={filter.type}
          options={[
            { value: '', label: 'All kinds' },
            ...types.map((value) => ({
              value,
              label: value.replaceAll('_', ' '),
              detail: (found.types[value] ?? 0).toLocaleString(),
            })),
          ]}
          onChange={(type) => onChange({ ...filter, type })}
        />
      )}
      <Choice
        label="Why it lies here"
        isLabelHidden
        value={filter.reason}
        options={[
          { value: '', label: 'All', count: total },
          ...reasons.map((value) => ({
            value,
            label: describeReason(value).label,
            count: found.reasons[value] ?? 0,
          })),
        ]}
        onChange={(reason) => onChange({ ...filter, reason })}
      />
    </FilterBar>
  );
}

function withChosen(values: string[], chosen: string): string[] {
  return chosen && !values.includes(chosen) ? [...values, chosen] : values;
}
