import { Badge } from '#lib/ui/badge.js';
import { type Column, Table } from '#lib/ui/table.js';
import { formatListTime } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import { countPromptTokens, type UsageEntry } from '#shared/models/usage.js';
import { FeatureLabel } from './feature-label.js';
import { formatCost, formatQuota, formatUsageTokens, nameProvider } from './usage-formats.js';

const COLUMNS: Column<UsageEntry>[] = [
  {
    title: 'Time',
    cell: ({ timestamp }) => <span className="@3xl:whitespace-nowrap">{formatListTime(timestamp)}</span>,
  },
  { title: 'Provider', isExtra: true, cell: ({ provider }) => nameProvider(provider) },
  {
    title: 'Model',
    cell: ({ model, contextVariant }) => (
      <span className="inline-flex items-center gap-2 @3xl:whitespace-nowrap">
        <span title={model}>{nameModel(model)}</span>
        {contextVariant === '1m' && <Badge tone="info">1M</Badge>}
      </span>
    ),
  },
  {
    title: 'Feature',
    cell: ({ feature, isByHand }) => <FeatureLabel feature={feature} isByHand={isByHand} />,
  },
  {
    title: 'Input',
    isNumber: true,
    cell: ({ provider, usage }) =>
      formatUsageTokens(countPromptTokens(provider, usage) - usage.cacheReadTokens),
  },
  { title: 'Output', isNumber: true, cell: ({ usage }) => formatUsageTokens(usage.outputTokens) },
  {
    title: 'Cache hit',
    isExtra: true,
    isNumber: true,
    cell: ({ usage }) => (usage.cacheReadTokens > 0 ? formatUsageTokens(usage.cacheReadTokens) : '—'),
  },
  {
    title: 'Cost',
    isNumber: true,
    cell: ({ cost, pricing, provider }) =>
      pricing && pricing.unitsPerCall > 0 && cost === 0
        ? formatQuota(pricing.unitsPerCall, provider)
        : formatCost(cost),
  },
];

export function RecentCalls({ entries }: { entries: UsageEntry[] }) {
  const title = 'Recent calls (last 50)';
  return (
    <section>
      <h2 className="mb-2 font-semibold text-base">{title}</h2>
      {entries.length === 0 ? (
        <p className="text-ink-faint text-sm">No calls recorded yet.</p>
      ) : (
        <Table
          label={title}
          columns={COLUMNS}
          rows={entries}
          rowKey={({ timestamp }, index) => `${timestamp} ${index}`}
        />
      )}
    </section>
  );
}
