import { Badge } from '#lib/ui/badge.js';
import { StarButton } from '#lib/ui/star-button.js';
import { Switch } from '#lib/ui/switch.js';
import { describeModelEnd } from '#lib/words/model-names.js';
import type { ListedModel } from '#shared/models/provider-health.js';

const MODEL_TIER_STYLES = { premium: 'sun', standard: 'info', budget: 'good' } as const;

const DEFAULT_HINT =
  "This is this provider's default model — the one used when the provider is invoked directly. Distinct from the globally-Preferred model (marked with a star). Can stay set even when the toggle is off; the toggle controls visibility in the Flows picker, not which model is the per-provider default.";

type CloudModelRowProps = {
  model: ListedModel;
  isPreferred: boolean;
  onPrefer: () => void;
  onToggle: () => void;
};

export function CloudModelRow({ model, isPreferred, onPrefer, onToggle }: CloudModelRowProps) {
  const { displayName, tier, enabled, active } = model;
  const end = describeModelEnd(model.id);
  return (
    <li className="flex items-center gap-2 py-1.5">
      <StarButton
        model={displayName}
        isPreferred={isPreferred}
        label={isPreferred ? 'Preferred model — Lumora speaks with it' : 'Set as preferred model'}
        disabled={!enabled}
        onClick={onPrefer}
      />
      <div className="flex-1">
        <Switch
          label={
            <span className="flex items-center gap-2 font-normal">
              {displayName}
              <Badge tone={MODEL_TIER_STYLES[tier]}>{tier}</Badge>
              {end && <span className="text-ink-faint text-xs">{end}</span>}
              {active && (
                <span title={DEFAULT_HINT} className="text-ink-faint text-xs">
                  default
                </span>
              )}
            </span>
          }
          isOn={enabled}
          onChange={onToggle}
        />
      </div>
    </li>
  );
}
