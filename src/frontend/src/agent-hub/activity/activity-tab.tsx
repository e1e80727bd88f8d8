import { Activity, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ActivityCleared, ActivityEntry } from '../../../../shared/agent-activity.js';
import { sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { Button } from '../../lib/ui/button.js';
import { RowList } from '../../lib/ui/list/row-list.js';
import { Notice } from '../../lib/ui/notice.js';
import { RefreshButton } from '../../lib/ui/refresh-button.js';
import { EmptyState, LoadingState } from '../../lib/ui/states.js';
import { attempt } from '../../lib/use-attempts.js';
import { ActivityFilters } from './activity-filters.js';
import { ActivityRow } from './activity-row.js';
import { ActivitySummaryLine } from './activity-summary-line.js';
import { useActivity } from './use-activity.js';

/** The audit trail of what programs have asked of the application. */
export function ActivityTab() {
  const { entries, summary, error, isLoading, filter, changeFilter, reload } = useActivity();
  const [openKey, setOpenKey] = useState<string | null>(null);

  const clear = async () => {
    const isMeant = await confirm({
      title: 'Clear the entire activity log?',
      message: "This can't be undone.",
      confirmLabel: 'Clear log',
      isDestructive: true,
    });
    if (!isMeant) return;
    await attempt('Clear failed', async () => {
      const { success } = await sendJson<ActivityCleared>('POST', '/api/agent-activity/clear');
      if (!success) throw new Error('the file of the log could not be deleted');
    });
    await reload();
  };

  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-start justify-between gap-6">
        <p className="max-w-2xl text-ink-faint text-sm">
          Audit log of requests tagged with a provenance actor (MCP bridges, external AIs). Regular user
          traffic isn't logged here.
        </p>
        <div className="flex shrink-0 items-center gap-2">
          <RefreshButton title="Refresh" isLoading={isLoading} onClick={reload} />
          <Button look="danger" size="small" title="Clear the entire activity log" onClick={clear}>
            <Trash2 /> Clear log
          </Button>
        </div>
      </div>
      {summary && <ActivitySummaryLine summary={summary} />}
      <ActivityFilters filter={filter} entries={entries} onChange={changeFilter} />
      {error && <Notice tone="bad">{error}</Notice>}
      {isLoading && entries.length === 0 && <LoadingState />}
      {!error && !isLoading && entries.length === 0 && (
        <EmptyState
          icon={<Activity />}
          title="No activity entries matching the current filters."
          hint="MCP bridges log here automatically when they make requests."
        />
      )}
      {entries.length > 0 && (
        <RowList label="Activity">
          {entries.map((entry, index) => (
            <ActivityRow
              // biome-ignore lint/suspicious/noArrayIndexKey: entries have no name, and two may be the same
              key={index}
              entry={entry}
              isOpen={keyOf(entry) === openKey}
              onToggle={() => setOpenKey(keyOf(entry) === openKey ? null : keyOf(entry))}
            />
          ))}
        </RowList>
      )}
    </div>
  );
}

/** Newer entries move all others down, and the open one has to stay the same. */
function keyOf({ timestamp, method, path }: ActivityEntry): string {
  return `${timestamp} ${method} ${path}`;
}
