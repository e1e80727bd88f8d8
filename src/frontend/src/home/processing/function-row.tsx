import { TriangleAlert } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import type { RoutingRow, SelectableModels } from '#shared/models/routing.js';
import { formatPolicyModelLabel } from './policy-model-label.js';
import { PolicyModelSelect } from './policy-model-select.js';

type FunctionRowProps = {
  row: RoutingRow;
  choices: SelectableModels;
  onAssign: (key: string, model: string) => void;
};

export function FunctionRow({ row, choices, onAssign }: FunctionRowProps) {
  const { key, label, lane, model, pinned, delegatesTo, assignable, blocked } = row;
  const leader = delegatesTo === 'memoGeneration' ? 'memo generation' : delegatesTo;
  return (
    <li className="flex min-h-8 items-center gap-2 text-sm">
      {/* In a narrow card the note goes below the name, which would be cut to nothing. */}
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2">
        <span className="min-w-0 truncate">{label}</span>
        <Badge tone={lane === 'local' ? 'good' : 'info'}>{lane === 'local' ? 'Local' : 'Cloud'}</Badge>
        {leader && (
          <span
            title={`Uses whatever ${leader} is set to — it does not choose a model itself`}
            className="shrink-0 text-ink-faint text-xs"
          >
            follows {leader}
          </span>
        )}
        {blocked && (
          <TriangleAlert role="img" aria-label="Cannot run right now" className="size-4 shrink-0 text-sun" />
        )}
      </div>
      <div className="w-48 shrink-0">
        {assignable ? (
          <PolicyModelSelect
            label={`Model of ${label}`}
            isLabelHidden
            hasDefault
            value={pinned ? model : ''}
            choices={choices}
            title={
              pinned
                ? 'Set for this function only'
                : `Inheriting the default (${formatPolicyModelLabel(model)})`
            }
            onPick={(picked) => onAssign(key, picked)}
          />
        ) : (
          <p title={leader ? `Follows ${leader}` : model} className="truncate px-2 text-ink-faint text-xs">
            {formatPolicyModelLabel(model)}
          </p>
        )}
      </div>
    </li>
  );
}
