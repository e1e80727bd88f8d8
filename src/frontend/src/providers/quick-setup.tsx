import type { ModelsAnswer } from '../../../shared/models/provider-health.js';
import { classNames } from '../lib/class-names.js';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { useAttempts } from '../lib/use-attempts.js';
import { changeModels } from './change-models.js';

const PRESET_PATH = '/api/health/preset';

export function QuickSetup({ presets, activePreset }: Pick<ModelsAnswer, 'presets' | 'activePreset'>) {
  const { attempt, isRunning } = useAttempts();

  return (
    <Card
      title="Quick Setup"
      description="Auto-configure which model each provider uses. Changes the active model for all configured providers at once."
    >
      <div className="grid grid-cols-3 gap-3">
        {Object.entries(presets).map(([id, { label, description }]) => (
          <Button
            key={id}
            disabled={isRunning()}
            aria-pressed={id === activePreset}
            onClick={() =>
              attempt('The models were not changed', () => changeModels(PRESET_PATH, { preset: id }), id)
            }
            className={classNames(
              'h-auto! flex-col items-start! gap-1! whitespace-normal! p-4! text-left',
              id === activePreset && 'border-sun!',
            )}
          >
            <span className="flex items-center gap-2 font-medium">
              {isRunning(id) ? 'Applying...' : label}
              {id === activePreset && <Badge tone="sun">current</Badge>}
            </span>
            <span className="text-ink-faint text-xs">{description}</span>
          </Button>
        ))}
      </div>
      {!activePreset && (
        <p className="mt-3 text-ink-faint text-sm">
          None of them is in use: your present models are a choice of your own.
        </p>
      )}
    </Card>
  );
}
