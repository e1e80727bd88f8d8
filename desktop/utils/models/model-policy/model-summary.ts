import { mapProviders } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { AVAILABLE_MODELS } from '../../../config/constants.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { resolveModelProvider } from '../model-id/model-id.js';
import { assistantModel } from './model-choosers.js';
import { readChosenModel } from './provider-settings.js';

/** The model in use and those to choose from, as many screens show them. */
export function summarizeModels(settings: Partial<SettingsValues>): ModelInfo {
  const model = settings.preferredModel || settings.defaultModel || assistantModel(settings);
  const enabledModels = settings.enabledModels ?? {};
  return {
    model,
    provider: resolveModelProvider(model),
    status: 'active',
    availableModels: Object.fromEntries(
      Object.entries(AVAILABLE_MODELS).map(([provider, ids]) => {
        const enabled = ownValue(enabledModels, provider);
        return [provider, ids.filter((id) => !enabled || enabled.includes(id))];
      }),
    ),
    selectedModels: {
      ...mapProviders((_provider, id) => readChosenModel(id, settings, 'menu')),
      preferred: model,
    },
  };
}
