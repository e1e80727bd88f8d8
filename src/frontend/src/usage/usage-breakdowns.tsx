import type { ReactNode } from 'react';
import { Table } from '#lib/ui/table.js';
import { nameModel } from '#lib/words/model-names.js';
import type { UsageBucket, UsageSummary } from '#shared/models/usage.js';
import { FeatureLabel } from './feature-label.js';
import { formatCost, formatQuota, formatUsageTokens, nameProvider } from './usage-formats.js';

export function UsageBreakdowns({ summary }: { summary: UsageSummary }) {
  return (
    <>
      <UsageBreakdownTable
        title="By Provider"
        firstColumn="Provider"
        rows={summary.byProvider}
        name={nameProvider}
        providerOf={(key) => key}
      />
      <UsageBreakdownTable
        title="By Model"
        firstColumn="Provider / Model"
        rows={summary.byModel}
        name={(key) => <span title={key}>{nameModelOf(key)}</span>}
        providerOf={(key) => key.split('/')[0]}
        hasCacheColumn
      />
      <UsageBreakdownTable
        title="By Feature (what triggered the call)"
        firstColumn="Feature"
        rows={summary.byFeature}
        name={(key, { calls, byHand }) => <FeatureLabel feature={key} isByHand={byHand?.calls === calls} />}
      />
    </>
  );
}

function nameModelOf(key: string): string {
  const [provider = '', ...model] = key.split('/');
  return `${nameProvider(provider)} / ${nameModel(model.join('/'))}`;
}

type UsageBreakdownTableProps = {
  title: string;
  firstColumn: string;
  rows: UsageBucket[];
  name: (key: string, row: UsageBucket) => ReactNode;
  /** Whose quota the units of a row are. */
  providerOf?: (key: string) => string | undefined;
  hasCacheColumn?: boolean;
};

function UsageBreakdownTable({
  title,
  firstColumn,
  rows,
  name,
  providerOf,
  hasCacheColumn,
}: UsageBreakdownTableProps) {
  const most = Math.max(...rows.map(({ cost }) => cost));
  const tokens = (count: number) => (count === 0 ? '—' : formatUsageTokens(count));
  return (
    <section>
      <h2 className="mb-2 font-semibold text-base">{title}</h2>
      {rows.length === 0 ? (
        <p className="text-ink-faint text-sm">No usage in this window.</p>
      ) : (
        <Table
          label={title}
          rows={rows}
          rowKey={({ key }) => key}
          columns={[
            { title: firstColumn, cell: (row) => name(row.key, row) },
            { title: 'Calls', isNumber: true, cell: ({ calls }) => calls },
            {
              title: 'Input',
              isNumber: true,
              cell: ({ inputTokens, cacheCreationTokens }) =>
                formatUsageTokens(inputTokens + cacheCreationTokens),
            },
            { title: 'Output', isNumber: true, cell: ({ outputTokens }) => formatUsageTokens(outputTokens) },
            ...(hasCacheColumn
              ? [
                  {
                    title: 'Cache hits',
                    isNumber: true,
                    cell: ({ cacheReadTokens }: UsageBucket) => tokens(cacheReadTokens),
                  },
                ]
              : []),
            {
              title: 'Cost',
              isNumber: true,
              cell: ({ key, units, cost }) => (
                <span className="flex items-center justify-end gap-3">
                  <Share part={cost} most={most} />
                  {/* As wide in every row, so that the bars can be compared. */}
                  <span className="min-w-16">
                    {units > 0 && cost === 0 ? formatQuota(units, providerOf?.(key)) : formatCost(cost)}
                  </span>
                </span>
              ),
            },
          ]}
        />
      )}
    </section>
  );
}

/** Shows at a glance what the money went to. */
function Share({ part, most }: { part: number; most: number }) {
  return (
    <span aria-hidden className="h-1.5 w-24 rounded-full bg-line/60 @max-3xl:hidden">
      <span
        className="block h-full rounded-full bg-info/70"
        style={{ width: most > 0 ? `${(part / most) * 100}%` : 0 }}
      />
    </span>
  );
}
