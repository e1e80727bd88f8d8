/*
 * Draws the choices of actor and time span above the activity, and reports each change as a whole
 * new filter. It holds no filter of its own; the parent passes it in. What it does remember is the
 * actors met in the entries so far, which it offers beside the fixed ones.
 */
import { useState } from 'react';
import { Choice } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import type { ActivityEntry } from '#shared/agents/agent-activity.js';
import type { ActivityFilter, ActivityWindow } from './use-activity.js';

const ACTORS = [
  { value: '', label: 'All' },
  { value: 'external-ai', label: 'External AI' },
  { value: 'llm-agent', label: 'Internal (Claude Code)' },
];

const WINDOWS: { value: ActivityWindow; label: string }[] = [
  { value: '24h', label: 'Last 24h' },
  { value: '7d', label: 'Last 7 days' },
  { value: '30d', label: 'Last 30 days' },
  { value: 'all', label: 'All time' },
];

type ActivityFiltersProps = {
  filter: ActivityFilter;
  entries: readonly ActivityEntry[];
  onChange: (filter: ActivityFilter) => void;
};

export function ActivityFilters({ filter, entries, onChange }: ActivityFiltersProps) {
  const [others, setOthers] = useState<string[]>([]);
  const known = new Set([...ACTORS.map(({ value }) => value), ...others]);
  // Entries by 'bot', 'bot' and 'llm-agent' give ['bot']. Setting the state while rendering makes
  // React render again at once; by then 'bot' is known and nothing is met, which ends the loop.
  const met = [...new Set(entries.map(({ actor }) => actor))].filter((actor) => !known.has(actor));
  // They stay choices while one of them is chosen, and the list holds no other.
  if (met.length > 0) setOthers([...others, ...met]);

  return (
    <FilterBar label="Filter the activity">
      <Choice
        label="Actor:"
        options={[...ACTORS, ...others.map((value) => ({ value, label: value }))]}
        value={filter.actor}
        onChange={(actor) => onChange({ ...filter, actor })}
      />
      <Choice
        label="Since:"
        options={WINDOWS}
        value={filter.window}
        onChange={(window) => onChange({ ...filter, window })}
      />
    </FilterBar>
  );
}
