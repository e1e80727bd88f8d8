import type { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { CLOUD_PROVIDERS, FAMILY_KEYS, type FamilyKey } from '#shared/models/catalog.js';
import { DEFAULT_CONTEXT_THRESHOLD, getThresholdForModel } from '../../../history/memo/model-thresholds.js';
import { CLOUD_PROVIDER_OF, PROVIDER_NEEDS } from '../../kit/provider-needs.js';
import type { StoredConfig } from './roundtable-config.js';

export type Availability = ReturnType<typeof useProviderAvailability>;
export type Participant = FamilyKey | 'local';

const CLOUD_PARTICIPANTS = CLOUD_PROVIDERS.map((id) => FAMILY_KEYS[id]);

/** Models on this computer take part only once one of them has been downloaded; the others need a key. */
export const PARTICIPANTS: readonly Participant[] = [...CLOUD_PARTICIPANTS, 'local'];

export function canTakePart(participant: Participant, availability: Availability): boolean {
  // Nobody is turned away before the keys are known.
  const isOpen = participant !== 'local' && !availability.loaded;
  return isOpen || availability[PROVIDER_NEEDS[participant]];
}

/** Without the providers whose keys are missing. The local choice stays: its model may come back. */
export function dropKeyless(config: StoredConfig, availability: Availability): StoredConfig {
  const kept = CLOUD_PARTICIPANTS.map((participant) => [
    participant,
    config[participant] && canTakePart(participant, availability),
  ]);
  return { ...config, ...Object.fromEntries(kept) };
}

/** When the context is too full for the participant that can hold least. */
export function findThreshold(config: StoredConfig, models: Record<string, string | undefined> = {}): number {
  const thresholds = CLOUD_PARTICIPANTS.flatMap((participant) => {
    const model = config[participant] && models[CLOUD_PROVIDER_OF[participant]];
    return model ? [getThresholdForModel(model)] : [];
  });
  return thresholds.length > 0 ? Math.min(...thresholds) : DEFAULT_CONTEXT_THRESHOLD;
}
