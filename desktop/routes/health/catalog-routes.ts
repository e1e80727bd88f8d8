import { Router } from 'express';
import {
  CLOUD_PROVIDERS,
  type CloudProvider,
  type EnabledModels,
  mapProviders,
} from '#shared/models/catalog.js';
import type {
  ListedLocalModel,
  ListedModel,
  ModelsAnswer,
  ToggledModel,
} from '#shared/models/provider-health.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { MODEL_CATALOG, MODEL_PRESETS } from '../../config/constants.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import type { DownloadedModel } from '../../utils/models/local-models/local-inference-types.js';
import { toLocalModelId } from '../../utils/models/model-id/model-id.js';
import { assistantModel } from '../../utils/models/model-policy/model-choosers.js';
import { PROVIDER_MODEL_SETTING } from '../../utils/models/model-policy/provider-settings.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type HealthRoutesContext, listDownloadedModels } from './health-routes-context.js';
import { findActivePreset, pickClosestEnabled } from './preset-models.js';

/** The models on offer, and switching one of them on or off. */
export function createCatalogRoutes(context: HealthRoutesContext) {
  const { settingsManager } = context;
  const router = Router();

  router.get('/health/models', async (_req, res) => {
    const settings = settingsManager.getSettings();
    const downloaded = await listDownloadedModels(context);
    const answer: ModelsAnswer = {
      catalog: {
        ...mapProviders((_provider, id) => listModels(id, settings)),
        ...(downloaded.length > 0 && { local: listLocalModels(downloaded, settings) }),
      },
      presets: MODEL_PRESETS,
      hasCustomSelection: Boolean(settings.enabledModels),
      preferredModel: assistantModel(settings),
      activePreset: findActivePreset(settings),
    };
    res.json(answer);
  });

  router.post('/health/models/toggle', async (req, res) => {
    const { provider, modelId, enabled } = req.body ?? {};
    if (!provider || !modelId || typeof provider !== 'string' || typeof modelId !== 'string') {
      throw new Refusal(400, 'provider and modelId required');
    }
    let replacements: Partial<SettingsValues> = {};
    const { enabledModels } = await settingsManager.changeSettings((settings) => {
      const stored = settings.enabledModels ?? listAllIds();
      const ids = ownValue(stored, provider) ?? catalogIds(provider);
      const others = ids.filter((id) => id !== modelId);
      if (!enabled && others.length === 0) {
        throw new Refusal(400, 'At least one model must remain enabled per provider');
      }
      const kept = ids.includes(modelId) ? ids : [...ids, modelId];
      if (!enabled) replacements = replaceDisabled(provider, modelId, others, settings);
      return { enabledModels: { ...stored, [provider]: enabled ? kept : others }, ...replacements };
    });
    const modelSetting = ownValue(PROVIDER_MODEL_SETTING, provider);
    res.json({
      success: true,
      enabledModels,
      newDefault: modelSetting && replacements[modelSetting],
      newPreferred: replacements.preferredModel,
    } satisfies ToggledModel);
  });

  return router;
}

function listModels(provider: CloudProvider, settings: SettingsValues): ListedModel[] {
  const enabledIds = ownValue(settings.enabledModels ?? {}, provider);
  return MODEL_CATALOG[provider].map((model) => ({
    ...model,
    enabled: enabledIds?.includes(model.id) ?? true,
    active: settings[PROVIDER_MODEL_SETTING[provider]] === model.id,
  }));
}

function listLocalModels(downloaded: DownloadedModel[], settings: SettingsValues): ListedLocalModel[] {
  const { preferredModel, processingModel, chatModel } = settings;
  return downloaded.map(({ filename, name, sizeMB }) => {
    const id = toLocalModelId(filename);
    return {
      id,
      displayName: `${name || filename} (local)`,
      tier: 'local',
      sizeMB,
      enabled: true,
      active: [preferredModel, processingModel, chatModel].includes(id),
    };
  });
}

function listAllIds(): EnabledModels {
  return Object.fromEntries(CLOUD_PROVIDERS.map((provider) => [provider, catalogIds(provider)]));
}

function catalogIds(provider: string): string[] {
  return (ownValue(MODEL_CATALOG, provider) ?? []).map((model) => model.id);
}

const MODEL_CHOICES = [
  ...Object.values(PROVIDER_MODEL_SETTING),
  'preferredModel',
  'chatModel',
  'defaultModel',
] as const;

/** A model that was just switched off would go on answering, and costing, wherever it is still chosen. */
function replaceDisabled(
  provider: string,
  disabledId: string,
  enabledIds: string[],
  settings: SettingsValues,
): Partial<Record<(typeof MODEL_CHOICES)[number], string>> {
  const models = ownValue(MODEL_CATALOG, provider) ?? [];
  const replacement = pickClosestEnabled(models, disabledId, enabledIds, false);
  const held = MODEL_CHOICES.filter((setting) => settings[setting] === disabledId);
  return replacement ? Object.fromEntries(held.map((setting) => [setting, replacement])) : {};
}
