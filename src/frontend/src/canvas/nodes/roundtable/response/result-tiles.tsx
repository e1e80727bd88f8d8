import { Badge } from '#lib/ui/badge.js';
import { type RoundtableResult, STOPPED } from '#shared/graph/roundtable-run.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { hasFailed, participantOf } from './roundtable-data.js';

const REVEAL_STEP_MS = 80;

/** Who has answered so far. */
export function ResultTiles({ results, isComplete }: { results: RoundtableResult[]; isComplete: boolean }) {
  return (
    <ul className="nodrag nowheel flex max-h-40 flex-wrap gap-2 overflow-y-auto p-px">
      {results.map((result, index) => {
        const { label, icon: Icon, accent } = PROVIDER_LOOK[participantOf(result)];
        return (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: answers are only added at the end
            key={index}
            title={result.model}
            className="fill-mode-backwards flex min-w-17.5 max-w-30 animate-appear flex-col items-center gap-1 rounded-md border bg-ground/60 px-2.5 py-1.5 text-xs"
            style={{ borderColor: accent, animationDelay: `${index * REVEAL_STEP_MS}ms` }}
          >
            <span className="flex items-center gap-1 font-medium text-ink">
              <Icon aria-hidden color={accent} className="size-3.5" />
              {label}
            </span>
            <span className="text-ink-faint tabular-nums">
              {typeof result.latencyMs === 'number' ? `${result.latencyMs}ms` : '—'}
            </span>
            {result.isGrowing && !isComplete ? (
              <Badge>Writing</Badge>
            ) : result.error === STOPPED ? (
              <Badge>Stopped</Badge>
            ) : result.isHalf ? (
              <Badge tone="bad">Broken off</Badge>
            ) : hasFailed(result) ? (
              <Badge tone="bad">Failed</Badge>
            ) : (
              <Badge tone="good">Done</Badge>
            )}
          </li>
        );
      })}
    </ul>
  );
}
