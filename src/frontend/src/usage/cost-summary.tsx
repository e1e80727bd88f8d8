import { Card } from '#lib/ui/card.js';
import { More } from '#lib/ui/more.js';
import { countOf } from '#lib/words/count-of.js';
import type { UsagePeriod, UsageSummary } from '#shared/models/usage.js';
import { CostChart } from './cost-chart.js';
import { listCostSteps } from './cost-steps.js';
import { formatCost } from './usage-formats.js';

/** The one figure that most people come for, and how it came about day by day. */
export function CostSummary({ summary, period }: { summary: UsageSummary | null; period: UsagePeriod }) {
  const steps = summary ? listCostSteps(summary.byDay, period, Date.now()) : [];
  return (
    <Card label="Estimated cost">
      <div className="flex flex-wrap items-end justify-between gap-x-10 gap-y-5">
        <div className="max-w-xl">
          <p className="text-ink-faint text-sm">Estimated cost</p>
          <p className="mt-1 font-semibold text-4xl tabular-nums">
            {summary ? formatCost(summary.totalCost) : '—'}
          </p>
          <p className="mt-1 text-ink-soft text-sm">{summary && countOf(summary.totalCalls, 'call')}</p>
        </div>
        {steps.length > 1 && <CostChart steps={steps} />}
      </div>
      <div className="mt-3">
        <More label="Cost figures are estimates, not invoices.">
          Token counts come straight from the provider's API response, but per-token prices are sourced from
          each provider's published pricing page at Kestrelbay release time and may have shifted since.
          Promotional credits, batch discounts, regional pricing tiers, and other provider-side billing
          factors aren't visible to us. Use these numbers as a directional gauge for your usage over time. For
          exact charges, log in to your provider's billing dashboard.
        </More>
      </div>
    </Card>
  );
}
