import { type CloudProvider, listProviders } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { AVAILABLE_MODELS, MODEL_PRESETS } from '../../../config/constants.js';
import { getModelPricing } from '../../../config/model-pricing.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { hasApiKey } from '../providers/provider-keys.js';

/** The order in which a default is searched across providers, and in which menus list cloud models. */
export const PROVIDER_ORDER: readonly CloudProvider[] = listProviders('google');

export function isSelectable(provider: string, modelId: string, settings: Partial<SettingsValues>): boolean {
  if (!ownValue(AVAILABLE_MODELS, provider)?.includes(modelId)) return false;
  const enabled = ownValue(settings.enabledModels ?? {}, provider);
  return !enabled?.length || enabled.includes(modelId);
}

/** Background prompts are mostly input, so that price counts three times. */
export function cheapestFor(provider: string, settings: Partial<SettingsValues> = {}): string | null {
  const priced = (ownValue(AVAILABLE_MODELS, provider) ?? [])
    .filter((id) => isSelectable(provider, id, settings))
    .flatMap((id) => {
      const prices = getModelPricing(provider, id);
      return prices ? [{ id, price: prices.input * 3 + prices.output }] : [];
    });
  return priced.sort((a, b) => a.price - b.price)[0]?.id ?? null;
}

type DefaultModelRequest = { provider?: CloudProvider; tier?: string; settings?: Partial<SettingsValues> };

/** Without a provider, the first one with a key that has a model to offer decides. */
export function pickDefaultModel({
  provider,
  tier = 'budget',
  settings = {},
}: DefaultModelRequest): string | null {
  const preset = ownValue(MODEL_PRESETS, tier) ?? MODEL_PRESETS.budget;
  const candidates = provider ? [provider] : PROVIDER_ORDER.filter((each) => hasApiKey(each, settings));
  for (const candidate of candidates) {
    const presetModel = preset[candidate];
    const model = isSelectable(candidate, presetModel, settings)
      ? presetModel
      : cheapestFor(candidate, settings);
    if (model) return model;
  }
  return null;
}
