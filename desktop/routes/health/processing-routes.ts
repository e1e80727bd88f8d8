import { Router } from 'express';
import { CLOUD_PROVIDERS, type CloudProvider, listProviders, type PresetId } from '#shared/models/catalog.js';
import type { ProcessingModelAnswer, ProcessingModelOption } from '#shared/models/provider-health.js';
import { MODEL_CATALOG, MODEL_PRESETS } from '../../config/constants.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import { resolveModelProvider } from '../../utils/models/model-id/model-id.js';
import { LEGACY } from '../../utils/models/model-policy/cloud-chains.js';
import { withUsableKey } from '../../utils/models/model-policy/resolve-model.js';
import { hasApiKey } from '../../utils/models/providers/provider-keys.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type HealthRoutesContext, listDownloadedModels } from './health-routes-context.js';
import { isPresetId, resolvePresetModels } from './preset-models.js';

/** In the order in which background models are offered: the cheap ones first. */
const PROCESSING_TIER_NOTES: readonly [tier: PresetId, note: string][] = [
  ['budget', 'Fast and very affordable — recommended for background processing.'],
  ['balanced', 'Stronger digests at moderate cost.'],
  ['quality', 'Best quality, highest cost per run.'],
];

/** Cheapest provider first. */
const PROCESSING_PRESET_PROVIDER_ORDER: readonly CloudProvider[] = [
  ...listProviders('google').filter((id) => id !== 'anthropic'),
  'anthropic',
];

/** The model that works in the background. */
export function createProcessingRoutes(context: HealthRoutesContext) {
  const { settingsManager, debugLog } = context;
  const router = Router();

  router.get('/health/processing-model', async (_req, res) => {
    const settings = settingsManager.getSettings();
    // Without a key for the chosen one, background work turns to another model.
    const current = withUsableKey(settings.processingModel || (await saveDefaultModel()), settings);
    const answer: ProcessingModelAnswer = {
      current,
      models: listOptions(current, settings),
      localModels: (await listDownloadedModels(context)).map(({ filename, name, sizeMB, isLoaded }) => ({
        filename,
        name: name || filename.replace(/\.gguf$/i, ''),
        sizeMB,
        isLoaded,
      })),
      useLocalProcessing: settings.useLocalProcessing === true,
      localProcessingModel: settings.localProcessingModel || null,
    };
    res.json(answer);
  });

  router.post('/health/processing-model', async (req, res) => {
    const { modelId, useLocalProcessing, localProcessingModel } = req.body ?? {};
    const updates: Partial<SettingsValues> = {
      ...(modelId && typeof modelId === 'string' && { processingModel: modelId }),
      ...(typeof useLocalProcessing === 'boolean' && { useLocalProcessing }),
      ...((localProcessingModel === null || typeof localProcessingModel === 'string') && {
        localProcessingModel,
      }),
    };
    if (Object.keys(updates).length === 0) throw new Refusal(400, 'No updates provided');
    await settingsManager.saveSettings(updates);
    res.json({ success: true, ...updates });
  });

  router.post('/health/processing-preset', async (req, res) => {
    const preset: unknown = req.body?.preset;
    if (!isPresetId(preset)) throw new Refusal(400, `Unknown preset: ${preset}`);
    const settings = settingsManager.getSettings();
    const provider = PROCESSING_PRESET_PROVIDER_ORDER.find((id) => hasApiKey(id, settings));
    if (!provider) throw new Refusal(400, 'No configured cloud provider to apply a preset to.');
    const modelId = resolvePresetModels(MODEL_PRESETS[preset], settings.enabledModels, preset)[provider];
    await settingsManager.saveSettings({ processingModel: modelId, useLocalProcessing: false });
    res.json({ success: true, preset, provider, modelId });
  });

  /** Stored, so that background work reads the same model that the screen shows. */
  async function saveDefaultModel(): Promise<string> {
    try {
      await settingsManager.saveSettings({ processingModel: LEGACY.processingDefault });
    } catch {
      // The next read tries again; the answer holds either way.
      debugLog('default processing model not saved');
    }
    return LEGACY.processingDefault;
  }

  return router;
}

function listOptions(current: string, settings: SettingsValues): ProcessingModelOption[] {
  const options = new Map<string, ProcessingModelOption>();
  for (const [tier, note] of PROCESSING_TIER_NOTES) {
    const picks = resolvePresetModels(MODEL_PRESETS[tier], settings.enabledModels, tier);
    for (const provider of CLOUD_PROVIDERS) {
      const id = picks[provider];
      if (hasApiKey(provider, settings) && !options.has(id))
        options.set(id, { ...nameModel(id), provider, note });
    }
  }
  // What the user chose is never hidden, wherever it came from.
  const provider = resolveModelProvider(current);
  if (provider !== 'local' && hasApiKey(provider, settings) && !options.has(current)) {
    options.set(current, { ...nameModel(current), note: 'Current selection.' });
  }
  return [...options.values()];
}

function nameModel(id: string): Omit<ProcessingModelOption, 'note'> {
  for (const provider of CLOUD_PROVIDERS) {
    const model = MODEL_CATALOG[provider].find((each) => each.id === id);
    if (model) return { id, displayName: model.displayName, provider };
  }
  return { id, displayName: id, provider: 'unknown' };
}
