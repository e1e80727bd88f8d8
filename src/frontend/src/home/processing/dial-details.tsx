import type { RoutingAnswer } from '#shared/models/routing.js';
import { FunctionRow } from './function-row.js';
import { formatPolicyModelLabel } from './policy-model-label.js';
import { PolicyModelSelect } from './policy-model-select.js';
import type { ProcessingDial } from './use-processing-dial.js';

type DialDetailsProps = {
  report: RoutingAnswer;
  onAssign: ProcessingDial['assign'];
  onSetDefault: ProcessingDial['setDefault'];
};

/** Every function that works in the background, with its model. */
export function DialDetails({ report, onAssign, onSetDefault }: DialDetailsProps) {
  const { functions, defaults } = report;
  const choices = report.choices ?? { local: [], cloud: [] };
  const hasLocal = choices.local.length > 0;
  const hasCloud = choices.cloud.length > 0;
  const ungoverned = functions.filter(({ governed }) => !governed);

  return (
    <div className="flex flex-col gap-4 border-line border-t pt-4">
      <div className="grid grid-cols-2 gap-3">
        <PolicyModelSelect
          label="Local default"
          side="local"
          value={defaults.local ?? ''}
          hasDefault={!defaults.local}
          choices={choices}
          disabled={!hasLocal}
          title={hasLocal ? 'Used by any local row not individually set' : 'No local models downloaded'}
          onPick={(localModel) => onSetDefault({ localModel })}
        />
        <PolicyModelSelect
          label="Cloud default"
          side="cloud"
          value={defaults.cloud ?? ''}
          hasDefault={!defaults.cloud}
          choices={choices}
          disabled={!hasCloud}
          title={hasCloud ? 'Also the Background Tasks processing model' : 'No API keys configured'}
          onPick={(cloudModel) => onSetDefault({ cloudModel })}
        />
      </div>
      <ul className="flex flex-col gap-1">
        {functions
          .filter(({ governed }) => governed)
          .map((row) => (
            <FunctionRow key={row.key} row={row} choices={choices} onAssign={onAssign} />
          ))}
      </ul>
      {ungoverned.length > 0 && (
        <div className="text-ink-faint text-sm">
          <p>Not yet governed by this dial ({ungoverned.length}) — these still choose their own model:</p>
          <ul className="mt-1">
            {ungoverned.map(({ key, label, model, ungovernedReason }) => (
              <li key={key} className="flex justify-between gap-4 py-0.5">
                <span title={ungovernedReason ?? undefined}>{label}</span>
                <span title={model} className="min-w-0 truncate">
                  {formatPolicyModelLabel(model)}
                </span>
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}
