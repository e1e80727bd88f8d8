import { Checkbox } from '#lib/ui/checkbox.js';
import { useLoadedModel } from '../../../chrome/model-bar/use-loaded-model.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { type Availability, canTakePart, PARTICIPANTS, type Participant } from './participants.js';
import type { StoredConfig } from './roundtable-config.js';

type ParticipantChoiceProps = {
  config: StoredConfig;
  onChange: (changes: Partial<StoredConfig>) => void;
  availability: Availability;
};

export function ParticipantChoice({ config, onChange, availability }: ParticipantChoiceProps) {
  const loadedModel = useLoadedModel();
  return (
    <fieldset>
      <legend className="mb-1 text-ink-faint text-xs">Participating Models:</legend>
      <div className="flex flex-wrap gap-x-4 gap-y-1.5">
        {PARTICIPANTS.map((participant) => {
          const isAvailable = canTakePart(participant, availability);
          const { label, icon: Icon, accent } = PROVIDER_LOOK[participant];
          return (
            <span key={participant} title={explain(participant, isAvailable, loadedModel)}>
              <Checkbox
                label={
                  <span className="flex items-center gap-1.5">
                    <Icon aria-hidden color={accent} className="size-3.5" />
                    {label}
                    {!isAvailable && (
                      <span
                        role="img"
                        aria-label={participant === 'local' ? 'No local models downloaded' : 'No API key'}
                        className="size-1.5 rounded-full bg-bad"
                      />
                    )}
                  </span>
                }
                isChecked={isAvailable && config[participant]}
                disabled={!isAvailable}
                onChange={(isChecked) => onChange({ [participant]: isChecked })}
              />
            </span>
          );
        })}
      </div>
    </fieldset>
  );
}

function explain(
  participant: Participant,
  isAvailable: boolean,
  loadedModel: string | null,
): string | undefined {
  if (participant !== 'local') {
    const { label } = PROVIDER_LOOK[participant];
    return isAvailable ? undefined : `No ${label} API key configured. Add one in Tools → API Providers.`;
  }
  if (!isAvailable) return 'No local models downloaded. Download one in Tools → Local Models.';
  return loadedModel ? `Currently loaded: ${loadedModel}` : 'Will load on send';
}
