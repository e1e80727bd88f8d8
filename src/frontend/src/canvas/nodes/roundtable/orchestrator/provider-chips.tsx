import type { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { FAMILY_KEYS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { NodeButton } from '../../kit/node-button.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { PROVIDER_NEEDS } from '../../kit/provider-needs.js';

type Availability = ReturnType<typeof useProviderAvailability>;

const CHIPS = [...NAMED_PROVIDERS.map((id) => FAMILY_KEYS[id]), 'local' as const];

type ProviderChipsProps = {
  selected: string[];
  onChange: (selected: string[]) => void;
  availability: Availability;
  isLocked?: boolean;
};

/** The models that get the same message. */
export function ProviderChips({ selected, onChange, availability, isLocked }: ProviderChipsProps) {
  const offered = CHIPS.filter((id) => availability[PROVIDER_NEEDS[id]]);
  return (
    <fieldset className="flex flex-wrap items-center gap-1.5">
      <legend className="mb-1 text-ink-faint text-xs uppercase tracking-wide">Fan out to:</legend>
      {availability.loaded && offered.length === 0 && (
        <p className="text-ink-soft text-xs">No providers configured — add API keys in Settings.</p>
      )}
      {offered.map((id) => {
        const { label, icon: Icon, accent, accentSubtle } = PROVIDER_LOOK[id];
        const isSelected = selected.includes(id);
        return (
          <NodeButton
            key={id}
            look={isSelected ? 'plain' : 'quiet'}
            aria-pressed={isSelected}
            disabled={isLocked}
            style={isSelected ? { borderColor: accent, background: accentSubtle } : undefined}
            onClick={() =>
              onChange(isSelected ? selected.filter((other) => other !== id) : [...selected, id])
            }
          >
            <Icon aria-hidden color={isSelected ? accent : undefined} />
            {label}
          </NodeButton>
        );
      })}
    </fieldset>
  );
}
