import { useState } from 'react';
import { useFirstLoad } from '#lib/server/use-answer.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { UsagePeriod } from '#shared/models/usage.js';
import { CostSummary } from './cost-summary.js';
import { LogFooter } from './log-footer.js';
import { PeriodChoice } from './period-choice.js';
import { RecentCalls } from './recent-calls.js';
import { UsageBreakdowns } from './usage-breakdowns.js';
import { UsageTotals } from './usage-totals.js';
import { useUsage } from './use-usage.js';

/** What the models have cost, what for, and the latest calls one by one. */
export function UsageCostView() {
  const [period, setPeriod] = useState<UsagePeriod>('30d');
  const { summary, entries, logs, error, isLoading, reload, clear } = useUsage(period);
  const isFirstLoad = useFirstLoad(isLoading);

  return (
    <Screen
      title="API Usage & Cost"
      description="A local-only ledger of every external API call Kestrelbay made on your behalf — what model, when, how many tokens, and an estimated cost. Logs never leave your machine."
      onBack={() => openView('apiProviders')}
      backLabel="Back to API Providers"
      actions={<RefreshButton isLoading={isLoading} onClick={reload} />}
    >
      <PeriodChoice period={period} onChange={setPeriod} />
      {error && <ErrorState message={error} onRetry={reload} />}
      {isFirstLoad ? (
        <LoadingState />
      ) : (
        <>
          <CostSummary summary={summary} period={period} />
          <UsageTotals summary={summary} />
          {summary && <UsageBreakdowns summary={summary} />}
          {entries && <RecentCalls entries={entries} />}
          {logs && <LogFooter {...logs} onClear={clear} />}
        </>
      )}
    </Screen>
  );
}
