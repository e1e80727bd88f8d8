import { Blend, Cloud, Cpu, LoaderCircle, type LucideIcon } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import type { RoutingMode } from '#shared/models/routing.js';

const PROCESSING_MODES: { id: RoutingMode; icon: LucideIcon }[] = [
  { id: 'local', icon: Cpu },
  { id: 'hybrid', icon: Blend },
  { id: 'cloud', icon: Cloud },
];

export const MODE_LABELS: Record<RoutingMode, string> = { local: 'Local', hybrid: 'Hybrid', cloud: 'Cloud' };

type ModeButtonsProps = {
  current: RoutingMode;
  switchingTo: RoutingMode | null;
  hasLocalModel: boolean;
  hasApiKey: boolean;
  onSwitch: (mode: RoutingMode) => void;
};

export function ModeButtons({ current, switchingTo, hasLocalModel, hasApiKey, onSwitch }: ModeButtonsProps) {
  const obstacles: Record<RoutingMode, string | null> = {
    local: hasLocalModel ? null : 'Local needs at least one downloaded model. Open Tools → Local Models.',
    hybrid: 'Hybrid is what the dial reads when functions are mixed — set them individually.',
    cloud: hasApiKey ? null : 'Cloud needs at least one API key. Add one in Settings.',
  };
  return (
    <div>
      <div className="grid grid-cols-3 gap-1 rounded-lg border border-line bg-ground p-1">
        {PROCESSING_MODES.map(({ id, icon: Icon }) => {
          const label = MODE_LABELS[id];
          const isCurrent = id === current;
          const tooltip = isCurrent ? 'Current' : (obstacles[id] ?? `Switch everything to ${label}`);
          return (
            // A button that is disabled shows no tooltip of its own.
            <span key={id} title={tooltip} className="flex">
              <button
                type="button"
                aria-pressed={isCurrent}
                disabled={isCurrent || obstacles[id] !== null || switchingTo !== null}
                onClick={() => onSwitch(id)}
                className={classNames(
                  'flex h-10 flex-1 items-center justify-center gap-2 rounded-md border font-medium transition-colors [&_svg]:size-4',
                  isCurrent
                    ? 'border-sun/60 bg-sun/10 text-sun'
                    : 'border-transparent text-ink-soft hover:bg-raised hover:text-ink disabled:pointer-events-none disabled:opacity-50',
                )}
              >
                {id === switchingTo ? (
                  <LoaderCircle role="img" aria-label="Switching" className="animate-spin" />
                ) : (
                  <Icon aria-hidden />
                )}
                {label}
              </button>
            </span>
          );
        })}
      </div>
      {PROCESSING_MODES.filter(({ id }) => id !== 'hybrid' && id !== current && obstacles[id]).map(
        ({ id }) => (
          <p key={id} className="mt-2 text-ink-faint text-sm">
            {obstacles[id]}
          </p>
        ),
      )}
    </div>
  );
}
