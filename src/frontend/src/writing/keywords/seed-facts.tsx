/*
 * Lists the seeds that were searched, those without data and those left out with their reasons,
 * giving each group a line only if it has entries.
 */
import type { DroppedSeed } from '#shared/writing/writing-sources.js';

/**
 * All optional, because the finders pass undefined until an answer exists; an empty list then
 * stands in.
 */
type SeedFactsProps = { seeds?: string[]; noDataSeeds?: string[]; droppedSeeds?: DroppedSeed[] };

/** What was searched for, and what came to nothing. */
export function SeedFacts({ seeds = [], noDataSeeds = [], droppedSeeds = [] }: SeedFactsProps) {
  return (
    <div className="flex flex-col gap-1 break-words text-ink-faint text-xs">
      {seeds.length > 0 && <p>Searched for: {seeds.join(', ')}</p>}
      {noDataSeeds.length > 0 && <p>Nothing known of: {noDataSeeds.join(', ')}</p>}
      {droppedSeeds.length > 0 && (
        <p>Left out: {droppedSeeds.map(({ seed, reason }) => `${seed} (${reason})`).join(', ')}</p>
      )}
    </div>
  );
}
