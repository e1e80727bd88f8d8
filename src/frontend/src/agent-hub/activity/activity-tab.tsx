import { Activity, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { confirm } from '#lib/window/confirm.js';
import type { ActivityCleared } from '#shared/agents/agent-activity.js';
import { ActivityFilters } from './activity-filters.js';
import { ActivityRow } from './activity-row.js';
import { ActivitySummaryLine } from './activity-summary-line.js';
import { groupActivity } from './describe-activity.js';
import { useActivity } from './use-activity.js';

const STEP = 50;

/** The audit trail of what programs have asked of the application. */
export function ActivityTab() {
  const { entries, count, summary, error, isLoading, filter, changeFilter, loadMore, reload } = useActivity();
  const [openKey, setOpenKey] = useState<string | null>(null);
  const [shown, setShown] = useState(STEP);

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

  const groups = groupActivity(entries);
  const showMore = () => {
    setShown(shown + STEP);
    if (shown + STEP >= groups.length && entries.length < count) loadMore();
  };

  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-start justify-between gap-6">
        <div className="max-w-3xl text-sm">
          <p className="text-ink-faint">
            What other AI programs have asked of Kestrelbay in the last 30 days. Audit log of requests tagged
            with a provenance actor (MCP bridges, external AIs). Regular user traffic isn't logged here.
          </p>
          {summary && <ActivitySummaryLine summary={summary} />}
        </div>
        <div className="flex shrink-0 items-center gap-1">
          <RefreshButton title="Refresh" isLoading={isLoading} onClick={reload} />
          <Button look="quiet" size="small" title="Clear the entire activity log" onClick={clear}>
            <Trash2 /> Clear log
          </Button>
        </div>
      </div>
      <ActivityFilters filter={filter} entries={entries} onChange={changeFilter} />
      {error && <ErrorState message={error} onRetry={reload} />}
      {isLoading && entries.length === 0 && <LoadingState />}
      {!error && !isLoading && entries.length === 0 && (
        <EmptyState
          icon={<Activity />}
          title="No activity entries matching the current filters."
          hint="Whatever an AI program asks of Kestrelbay will be listed here."
        />
      )}
      {groups.length > 0 && (
        <>
          <RowList label="Activity">
            {groups.slice(0, shown).map((group) => (
              <ActivityRow
                key={group.key}
                group={group}
                isOpen={group.key === openKey}
                onToggle={() => setOpenKey(group.key === openKey ? null : group.key)}
              />
            ))}
          </RowList>
          <ShowMore
            shown={groups.slice(0, shown).reduce((sum, group) => sum + group.entries.length, 0)}
            total={count}
            onMore={showMore}
          />
        </>
      )}
    </div>
  );
}
