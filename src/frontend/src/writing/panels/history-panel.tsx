import type { RefinerHistoryEntry } from '../../../../shared/writing-steps.js';
import { entryKey } from '../steps/history-entries.js';
import { HistoryRow } from './history-row.js';
import { ResultPanel } from './result-panel.js';

type HistoryPanelProps = {
  entries: RefinerHistoryEntry[];
  /** The key of the entry to which the draft has just been rolled back. */
  restoredKey: string | null;
  onRollBack: (entry: RefinerHistoryEntry, position: number) => void;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

export function HistoryPanel({ entries, restoredKey, onRollBack, ...panel }: HistoryPanelProps) {
  const count = `· ${entries.length} refinement${entries.length === 1 ? '' : 's'}`;
  return (
    <ResultPanel
      title="Revision History"
      facts={`${count} · Click an entry to expand · Rollback to here to restore the draft to that entry's pre-refine state`}
      {...panel}
    >
      <ul className="-my-2">
        {entries.map((entry, position) => {
          const key = entryKey(entry, position);
          return (
            <HistoryRow
              key={key}
              entry={entry}
              isLatest={position === 0}
              isRestored={key === restoredKey}
              onRollBack={() => onRollBack(entry, position)}
            />
          );
        })}
      </ul>
      <p className="text-ink-faint text-xs">
        Restoring replaces the current draft. The current draft is saved as a new history entry first, unless
        the history holds it already.
      </p>
    </ResultPanel>
  );
}
