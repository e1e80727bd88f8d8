import type { useProviderAvailability } from '../../../../lib/use-provider-availability.js';
import { DEFAULT_CONTEXT_THRESHOLD, getThresholdForModel } from '../../../history/memo/model-thresholds.js';
import type { StoredConfig } from './roundtable-config.js';

export type Availability = ReturnType<typeof useProviderAvailability>;
export type Participant = 'gpt' | 'claude' | 'gemini' | 'grok' | 'local';

/** Models on this computer take part only once one of them has been downloaded; the others need a key. */
export const PARTICIPANTS = ['gpt', 'claude', 'gemini', 'grok', 'local'] as const;

/** The cloud participants by the names that the settings give their providers. */
const CLOUD_PROVIDERS = { gpt: 'openai', claude: 'anthropic', gemini: 'google', grok: 'xai' } as const;
const CLOUD_PARTICIPANTS = Object.entries(CLOUD_PROVIDERS) as [
  keyof typeof CLOUD_PROVIDERS,
  (typeof CLOUD_PROVIDERS)[keyof typeof CLOUD_PROVIDERS],
][];

export function canTakePart(participant: Participant, availability: Availability): boolean {
  if (participant === 'local') return availability.hasLocalModel;
  // Nobody is turned away before the keys are known.
  return !availability.loaded || availability[CLOUD_PROVIDERS[participant]];
}

/** Without the providers whose keys are missing. The local choice stays: its model may come back. */
export function dropKeyless(config: StoredConfig, availability: Availability): StoredConfig {
  const kept = CLOUD_PARTICIPANTS.map(([participant]) => [
    participant,
    config[participant] && canTakePart(participant, availability),
  ]);
  return { ...config, ...Object.fromEntries(kept) };
}

/** When the context is too full for the participant that can hold least. */
export function findThreshold(config: StoredConfig, models: Record<string, string | undefined> = {}): number {
  const thresholds = CLOUD_PARTICIPANTS.flatMap(([participant, provider]) => {
    const model = config[participant] && models[provider];
    return model ? [getThresholdForModel(model)] : [];
  });
  return thresholds.length > 0 ? Math.min(...thresholds) : DEFAULT_CONTEXT_THRESHOLD;
}
