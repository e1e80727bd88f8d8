import type { ActivityEntry } from '../../../../shared/agent-activity.js';
import { ownValue } from '../../../../shared/unknown-values.js';
import { classNames } from '../../lib/class-names.js';
import { Badge, type BadgeTone } from '../../lib/ui/badge.js';
import { KeyValues } from '../../lib/ui/key-values.js';
import { FoldingRow } from '../../lib/ui/list/folding-row.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { formatRelative } from '../format-relative.js';

const ACTOR_TONES: Record<string, BadgeTone> = { 'external-ai': 'sun', 'llm-agent': 'info' };

type ActivityRowProps = { entry: ActivityEntry; isOpen: boolean; onToggle: () => void };

export function ActivityRow({ entry, isOpen, onToggle }: ActivityRowProps) {
  const { timestamp, actor, method, path, clientId, source, query, statusCode, latencyMs } = entry;
  const hasQuery = Object.keys(query).length > 0;
  return (
    <FoldingRow
      isOpen={isOpen}
      onToggle={onToggle}
      summary={
        <>
          <span title={timestamp} className="w-16 shrink-0 text-ink-faint text-xs">
            <RelativeTime time={timestamp} format={formatRelative} />
          </span>
          <Badge tone={ownValue(ACTOR_TONES, actor)}>{actor}</Badge>
          <span className="shrink-0 font-medium text-xs">{method}</span>
          <span className="min-w-0 flex-1 truncate font-mono text-ink-soft text-xs">{path}</span>
          {clientId && <span className="max-w-40 shrink-0 truncate text-ink-faint text-xs">{clientId}</span>}
          <span
            className={classNames(
              'shrink-0 text-xs tabular-nums',
              statusCode !== null && statusCode >= 400 ? 'text-bad' : 'text-ink-soft',
            )}
          >
            {statusCode ?? '—'}
          </span>
          <span className="w-16 shrink-0 text-right text-ink-faint text-xs tabular-nums">
            {latencyMs === null ? '—' : `${latencyMs}ms`}
          </span>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <KeyValues
          entries={[
            { label: 'Full timestamp', value: timestamp },
            { label: 'Source', value: source },
            { label: 'Client ID', value: clientId },
          ]}
        />
        {hasQuery && (
          <div>
            <p className="text-ink-faint text-xs">Query params</p>
            <pre className="mt-1 overflow-x-auto rounded-md border border-line bg-ground px-3 py-2 font-mono text-ink-soft text-xs leading-5">
              {JSON.stringify(query, null, 2)}
            </pre>
          </div>
        )}
      </div>
    </FoldingRow>
  );
}
