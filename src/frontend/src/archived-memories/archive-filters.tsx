import { useState } from 'react';
import type { ArchivedMemories } from '../../../shared/archived-memories.js';
import { FilterBar } from '../lib/ui/filter-bar.js';
import { SearchField } from '../lib/ui/search-field.js';
import { Select, type SelectOption } from '../lib/ui/select.js';
import { describeReason } from './archive-reasons.js';

export type ArchiveFilter = { reason: string; type: string; text: string };

export const NO_FILTER: ArchiveFilter = { reason: '', type: '', text: '' };

type ArchiveFiltersProps = {
  filter: ArchiveFilter;
  facets: ArchivedMemories['facets'];
  onChange: (filter: ArchiveFilter) => void;
};

export function ArchiveFilters({ filter, facets, onChange }: ArchiveFiltersProps) {
  const [text, setText] = useState('');
  const isSet = Object.values(filter).some(Boolean);
  const reset = () => {
    setText('');
    onChange(NO_FILTER);
  };
  return (
    <FilterBar label="Filter the archive" onReset={isSet ? reset : undefined}>
      <SearchField
        label="Search the archive"
        isSmall
        value={text}
        onChange={setText}
        onSearch={(wanted) => onChange({ ...filter, text: wanted.trim() })}
        className="w-56"
      />
      <Select
        label="Reason"
        isLabelHidden
        isSmall
        className="w-44"
        value={filter.reason}
        options={listOptions('All reasons', facets.reasons, (reason) => describeReason(reason).label)}
        onChange={(reason) => onChange({ ...filter, reason })}
      />
      <Select
        label="Kind"
        isLabelHidden
        isSmall
        className="w-44"
        value={filter.type}
        options={listOptions('All kinds', facets.types, (type) => type.replaceAll('_', ' '))}
        onChange={(type) => onChange({ ...filter, type })}
      />
    </FilterBar>
  );
}

function listOptions(
  all: string,
  counts: Record<string, number>,
  nameOf: (value: string) => string,
): SelectOption[] {
  const found = Object.entries(counts).sort(([, a], [, b]) => b - a);
  return [
    { value: '', label: all },
    ...found.map(([value, count]) => ({ value, label: nameOf(value), detail: count.toLocaleString() })),
  ];
}
