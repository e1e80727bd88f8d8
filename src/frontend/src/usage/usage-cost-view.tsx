import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import type { UsagePeriod } from '../../../shared/models/usage.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { LoadingState } from '../lib/ui/states.js';
import { LogFooter } from './log-footer.js';
import { PeriodChoice } from './period-choice.js';
import { RecentCalls } from './recent-calls.js';
import { UsageBreakdowns } from './usage-breakdowns.js';
import { UsageTotals } from './usage-totals.js';
import { useUsage } from './use-usage.js';

export function UsageCostView() {
  const [period, setPeriod] = useState<UsagePeriod>('30d');
  const { summary, entries, logs, error, isLoading, reload, clear } = useUsage(period);

  return (
    <Screen
      title="API Usage & Cost"
      description="A local-only ledger of every external API call Kestrelbay made on your behalf — what model, when, how many tokens, and an estimated cost. Logs never leave your machine."
      onBack={() => openView('apiProviders')}
      backLabel="Back to API Providers"
      actions={
        <Button onClick={reload} disabled={isLoading}>
          <RefreshCw className={isLoading ? 'animate-spin' : undefined} />
          Refresh
        </Button>
      }
      isWide
    >
      <Notice tone="info">
        <details>
          <summary className="cursor-pointer">Cost figures are estimates, not invoices.</summary>
          <p className="mt-1">
            Token counts come straight from the provider's API response, but per-token prices are sourced from
            each provider's published pricing page at Kestrelbay release time and may have shifted since.
            Promotional credits, batch discounts, regional pricing tiers, and other provider-side billing
            factors aren't visible to us. Use these numbers as a directional gauge for your usage over time.
            For exact charges, log in to your provider's billing dashboard.
          </p>
        </details>
      </Notice>
      <PeriodChoice period={period} onChange={setPeriod} />
      {error && <Notice tone="bad">{error}</Notice>}
      <UsageTotals summary={summary} />
      {summary && <UsageBreakdowns summary={summary} />}
      {entries && <RecentCalls entries={entries} />}
      {!summary && isLoading && <LoadingState />}
      {logs && <LogFooter {...logs} onClear={clear} />}
    </Screen>
  );
}
