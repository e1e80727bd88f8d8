/*
 * Lists the earlier versions of a draft, one HistoryRow for each entry, below a count of
 * refinements and checkpoints. Rolling back, comparing and deleting are handed to the shared steps
 * object with the entry concerned.
 */
import { countOf } from '#lib/words/count-of.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import type { Steps } from '../steps/use-steps.js';
import { HistoryRow } from './history-row.js';
import { ResultPanel } from './result-panel.js';

type HistoryPanelProps = {
  entries: RefinerHistoryEntry[];
  steps: Steps;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

export function HistoryPanel({ entries, steps, ...folding }: HistoryPanelProps) {
  // Every entry is one or the other, so the refinements are what is left: 7 entries with 2
  // checkpoints read as 5 refinements. With no checkpoints their part is omitted.
  const checkpointCount = entries.filter(({ isCheckpoint }) => isCheckpoint).length;
  // Entries must come newest first, since position 0 is labelled as the latest and rollBack
  // receives the position too.
  return (
    <ResultPanel
      title="Revision History"
      facts={joinFacts(
        countOf(entries.length - checkpointCount, 'refinement'),
        checkpointCount > 0 && countOf(checkpointCount, 'checkpoint'),
      )}
      {...folding}
    >
      <p className="text-ink-faint text-xs">
        Click an entry to expand · Rollback to here to restore the draft to that entry's pre-refine state
      </p>
      <ul className="-my-3">
        {entries.map((entry, position) => (
          <HistoryRow
            key={entry.id}
            entry={entry}
            isLatest={position === 0}
            isRestored={entry.id === steps.mark}
            onRollBack={() => void steps.rollBack(entry, position)}
            onCompare={() => void steps.compareWith(entry)}
            onDelete={() => void steps.deleteEntry(entry)}
          />
        ))}
      </ul>
      <p className="text-ink-faint text-xs">
        Restoring replaces the current draft. The current draft is saved as a new history entry first, unless
        the history holds it already.
      </p>
    </ResultPanel>
  );
}
