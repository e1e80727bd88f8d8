import { type CloudProvider, mapProviders, PROVIDERS, type Provider } from '#shared/models/catalog.js';
import type { SettingsValues } from '../../../settings/settings-values.js';

export const PROVIDER_MODEL_SETTING = mapProviders((_provider, id) => `${id}Model` as const);

type Place = keyof NonNullable<Provider['standIns']>;

/** The user's choice among the models of a provider. Early versions also stored none, and each place then names its own. */
export function readChosenModel(
  provider: CloudProvider,
  settings: Partial<SettingsValues>,
  place: Place = 'chat',
): string {
  const { standIns, defaultModel }: Provider = PROVIDERS[provider];
  return settings[PROVIDER_MODEL_SETTING[provider]] || standIns?.[place] || defaultModel;
}
