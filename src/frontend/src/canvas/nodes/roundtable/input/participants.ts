import type { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { USUAL_PANEL } from '#shared/graph/roundtable-config.js';
import { CLOUD_PROVIDERS, FAMILY_KEYS, type FamilyKey, mapFamilies } from '#shared/models/catalog.js';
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

/**
 * Without the providers whose keys are missing. Nobody has chosen the usual ones, so these give way to others where none of
 * them has a key. The local choice stays: its model may come back.
 */
export function dropKeyless(config: StoredConfig, availability: Availability): StoredConfig {
  const isUsual = CLOUD_PARTICIPANTS.every((participant) => config[participant] === USUAL_PANEL[participant]);
  const usable = CLOUD_PARTICIPANTS.filter((participant) => canTakePart(participant, availability));
  const chosen = usable.filter((participant) => config[participant]);
  const kept = isUsual && chosen.length === 0 ? usable : chosen;
  return { ...config, ...mapFamilies((_provider, id) => kept.includes(FAMILY_KEYS[id])) };
}

/** When the context is too full for the participant that can hold least. */
export function findThreshold(config: StoredConfig, models: Record<string, string | undefined> = {}): number {
  const thresholds = CLOUD_PARTICIPANTS.flatMap((participant) => {
    const model = config[participant] && models[CLOUD_PROVIDER_OF[participant]];
    return model ? [getThresholdForModel(model)] : [];
  });
  return thresholds.length > 0 ? Math.min(...thresholds) : DEFAULT_CONTEXT_THRESHOLD;
}
