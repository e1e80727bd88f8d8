import type { ReactNode } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { classNames } from '#lib/ui/class-names.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { ModelsAnswer, ProvidersAnswer } from '#shared/models/provider-health.js';
import { changeModels, changeProviderModels } from './change-models.js';

const PRESET_PATH = '/api/health/preset';

type QuickSetupProps = Pick<ModelsAnswer, 'presets' | 'activePreset'> & {
  providers: ProvidersAnswer['providers'];
  children: ReactNode;
};

export function QuickSetup({ presets, activePreset, providers, children }: QuickSetupProps) {
  const { attempt, isRunning } = useAttempts();

  const apply = async (preset: string, label: string) => {
    const before = Object.fromEntries(Object.entries(providers).map(([id, { model }]) => [id, model]));
    await changeModels(PRESET_PATH, { preset });
    const takeBack = () => attempt('The models were not changed', () => changeProviderModels(before));
    offerUndo(`“${label}” has chosen the models.`, takeBack, { label: 'Take back' });
  };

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
              id !== activePreset && attempt('The models were not changed', () => apply(id, label), id)
            }
            className={classNames(
              'h-auto! flex-col items-start! justify-start! gap-1! whitespace-normal! px-4! py-3! text-left',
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
          None of them is in use now: each provider answers with the model that is set below.
        </p>
      )}
      <div className="mt-4 border-line border-t pt-4">{children}</div>
    </Card>
  );
}
