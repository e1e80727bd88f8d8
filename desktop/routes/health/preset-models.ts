import {
  type CatalogModel,
  CLOUD_PROVIDERS,
  type CloudProvider,
  type EnabledModels,
  type ModelPreset,
  mapProviders,
  PRESET_IDS,
  type PresetId,
} from '#shared/models/catalog.js';
import { findEnd } from '#shared/models/serving-model.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { MODEL_CATALOG, MODEL_PRESETS } from '../../config/constants.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import { PROVIDER_MODEL_SETTING } from '../../utils/models/model-policy/provider-settings.js';

type PresetModels = Record<CloudProvider, string>;

/**
 * The enabled model that stands nearest to the target in a list from most capable to cheapest. Only positions count,
 * so a budget model is never replaced by the flagship while a cheaper one is enabled. Models that end come last: the target
 * itself may be who answers for them.
 */
export function pickClosestEnabled(
  models: readonly Readonly<CatalogModel>[],
  targetId: string,
  enabledIds: readonly string[],
  prefersCheaper: boolean,
): string | null {
  const targetPosition = models.findIndex((model) => model.id === targetId);
  const candidates = models
    .map(({ id }, position) => ({
      id,
      position,
      distance: Math.abs(position - targetPosition) + (findEnd(id).successor ? models.length : 0),
    }))
    .filter(({ id }) => enabledIds.includes(id));
  if (targetPosition !== -1) {
    const cheaperFirst = prefersCheaper ? -1 : 1;
    candidates.sort((a, b) => a.distance - b.distance || cheaperFirst * (a.position - b.position));
  }
  return candidates[0]?.id ?? null;
}

/** What a preset means for this user: where its own model is disabled, the nearest enabled one takes its place. */
export function resolvePresetModels(
  preset: Readonly<ModelPreset>,
  enabledModels: EnabledModels | undefined,
  presetId: string,
): PresetModels {
  return mapProviders((_provider, provider) => {
    const target = preset[provider];
    const enabledIds = ownValue(enabledModels ?? {}, provider);
    if (!enabledIds || enabledIds.includes(target)) return target;
    return pickClosestEnabled(MODEL_CATALOG[provider], target, enabledIds, presetId !== 'quality') ?? target;
  });
}

export function findActivePreset(settings: SettingsValues): PresetId | null {
  const isActive = (presetId: PresetId) => {
    const models = resolvePresetModels(MODEL_PRESETS[presetId], settings.enabledModels, presetId);
    return CLOUD_PROVIDERS.every((provider) => {
      const chosen = settings[PROVIDER_MODEL_SETTING[provider]];
      // It may have been applied when it still named a model that has ended since.
      return [chosen, findEnd(chosen).successor].includes(models[provider]);
    });
  };
  return PRESET_IDS.find(isActive) ?? null;
}

export function isPresetId(value: unknown): value is PresetId {
  return typeof value === 'string' && Object.hasOwn(MODEL_PRESETS, value);
}
