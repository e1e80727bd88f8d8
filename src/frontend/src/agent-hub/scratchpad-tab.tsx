import { Clock, StickyNote } from 'lucide-react';
import { useState } from 'react';
import type { ScratchList, ScratchNote } from '../../../shared/agent-records.js';
import { formatByteSize } from '../../../shared/format-byte-size.js';
import { Badge } from '../lib/ui/badge.js';
import { FoldingRow } from '../lib/ui/list/folding-row.js';
import { RowList } from '../lib/ui/list/row-list.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '../lib/ui/states.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { formatRelative } from './format-relative.js';

/** The notes that agents keep for themselves while they work. */
export function ScratchpadTab() {
  const [openKey, setOpenKey] = useState<string | null>(null);
  const { data, error, isLoading, reload } = useAnswer<ScratchList>('/api/scratchpad/list', {
    failure: 'The scratchpad could not be loaded',
  });
  const entries = data?.entries ?? [];

  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center justify-between">
        <p className="text-ink-faint text-sm">{entries.length} entries</p>
        {/* With what is open in the list. */}
        <RefreshButton isLoading={isLoading} onClick={() => reloadAnswers('/api/scratchpad/')} />
      </div>
      {error && <ErrorState message={error} onRetry={reload} />}
      {isLoading && <LoadingState label="Loading..." />}
      {data && !error && entries.length === 0 && (
        <EmptyState
          icon={<StickyNote />}
          title="No scratchpad entries."
          hint="Agents use the scratchpad for temporary working notes during sessions."
        />
      )}
      {entries.length > 0 && (
        <RowList label="Scratchpad entries">
          {entries.map(({ key, size, updatedAt, expired }) => (
            <FoldingRow
              key={key}
              isOpen={key === openKey}
              onToggle={() => setOpenKey(key === openKey ? null : key)}
              isWarning={expired}
              summary={
                <>
                  <span className="min-w-0 flex-1 truncate font-mono text-sm">{key}</span>
                  {expired && (
                    <Badge tone="sun">
                      <Clock className="size-3" /> expired
                    </Badge>
                  )}
                  <span className="shrink-0 text-ink-faint text-xs tabular-nums">{formatByteSize(size)}</span>
                  <span className="w-20 shrink-0 text-right text-ink-faint text-xs">
                    <RelativeTime time={updatedAt} format={formatRelative} />
                  </span>
                </>
              }
            >
              <ScratchText entryKey={key} />
            </FoldingRow>
          ))}
        </RowList>
      )}
    </div>
  );
}

function ScratchText({ entryKey }: { entryKey: string }) {
  const { data, error } = useAnswer<ScratchNote>(`/api/scratchpad/read?key=${encodeURIComponent(entryKey)}`);
  if (error) return <p className="text-bad text-sm">Failed to load content.</p>;
  if (!data) return <p className="text-ink-faint text-sm">Loading...</p>;
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse, only a focused box scrolls
      tabIndex={0}
      className="max-h-80 overflow-y-auto whitespace-pre-wrap break-words rounded-md border border-line bg-ground px-3 py-2 font-mono text-ink-soft text-xs leading-5"
    >
      {data.content}
    </pre>
  );
}
