import { Badge, type BadgeTone } from '#lib/ui/badge.js';
import { FoldingRow } from '#lib/ui/list/folding-row.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { type Column, Table } from '#lib/ui/table.js';
import type { ActivityEntry } from '#shared/agents/agent-activity.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { formatRelative } from '../format-relative.js';
import type { ActivityGroup } from './describe-activity.js';

type ActivityRowProps = { group: ActivityGroup; isOpen: boolean; onToggle: () => void };

const ACTOR_TONES: Record<string, BadgeTone> = { 'external-ai': 'sun', 'llm-agent': 'info' };

/** The requests themselves, for those who want to know exactly. */
const COLUMNS: Column<ActivityEntry>[] = [
  { title: 'Full timestamp', cell: ({ timestamp }) => <Exact>{timestamp}</Exact> },
  { title: 'Request', cell: ({ method, path }) => <Exact>{`${method} ${path}`}</Exact> },
  {
    title: 'Query params',
    cell: ({ query }) => Object.keys(query).length > 0 && <Exact>{JSON.stringify(query)}</Exact>,
  },
  { title: 'Client ID', cell: ({ clientId }) => clientId },
  { title: 'Source', cell: ({ source }) => source },
  {
    title: 'Status',
    isNumber: true,
    cell: ({ statusCode }) => (
      <span className={hasFailed(statusCode) ? 'text-bad' : undefined}>{statusCode ?? '—'}</span>
    ),
  },
  {
    title: 'Took',
    isNumber: true,
    cell: ({ latencyMs }) => (latencyMs === null ? '—' : `${latencyMs}ms`),
  },
];

export function ActivityRow({ group, isOpen, onToggle }: ActivityRowProps) {
  const { who, deed, subject, entries } = group;
  const { actor } = entries[0]!;
  const failed = entries.filter(({ statusCode }) => hasFailed(statusCode));
  const isRefused = failed.some(({ statusCode }) => statusCode === 401 || statusCode === 403);
  return (
    <FoldingRow
      isOpen={isOpen}
      onToggle={onToggle}
      summary={
        <>
          <span className="min-w-0 flex-1 text-sm">
            <span className="font-medium">{who}</span> {deed}
            {subject && <span className="text-ink-soft"> for “{subject}”</span>}
            {entries.length > 1 && <span className="text-ink-faint"> {entries.length} times</span>}
          </span>
          <Badge tone={ownValue(ACTOR_TONES, actor)}>{actor}</Badge>
          {failed.length > 0 && <Badge tone="bad">{isRefused ? 'refused' : 'failed'}</Badge>}
          <span className="shrink-0 text-ink-faint text-xs">
            <RelativeTime time={entries[0]!.timestamp} format={formatRelative} />
          </span>
        </>
      }
    >
      <Table
        label="Requests"
        columns={COLUMNS}
        rows={entries}
        rowKey={({ timestamp }, index) => `${timestamp} ${index}`}
      />
    </FoldingRow>
  );
}

function Exact({ children }: { children: string }) {
  return <span className="break-all font-mono text-xs">{children}</span>;
}

function hasFailed(statusCode: number | null): boolean {
  return statusCode !== null && statusCode >= 400;
}
