import { Router } from 'express';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { MODEL_CATALOG, MODEL_PRESETS } from '../../config/constants.js';
import { PROVIDER_MODEL_SETTING } from '../../utils/models/model-policy/provider-settings.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { HealthRoutesContext } from './health-routes-context.js';
import { isPresetId, resolvePresetModels } from './preset-models.js';

/** The models that the user talks to: every provider's default at once, or the preferred one. */
export function createModelChoiceRoutes({ settingsManager }: HealthRoutesContext) {
  const router = Router();

  router.post('/health/preset', async (req, res) => {
    const preset: unknown = req.body?.preset;
    if (!isPresetId(preset)) throw new Refusal(400, `Unknown preset: ${preset}`);
    const { enabledModels } = settingsManager.getSettings();
    const picks = resolvePresetModels(MODEL_PRESETS[preset], enabledModels, preset);
    const models = Object.fromEntries(
      CLOUD_PROVIDERS.map((provider) => [PROVIDER_MODEL_SETTING[provider], picks[provider]]),
    );
    await settingsManager.saveSettings(models);
    res.json({ success: true, preset, models });
  });

  router.post('/health/preferred-model', async (req, res) => {
    const modelId: unknown = req.body?.modelId;
    if (!modelId || typeof modelId !== 'string') throw new Refusal(400, 'modelId required');
    const provider = CLOUD_PROVIDERS.find((each) =>
      MODEL_CATALOG[each].some((model) => model.id === modelId),
    );
    const updates = {
      preferredModel: modelId,
      chatModel: modelId,
      ...(provider && { [PROVIDER_MODEL_SETTING[provider]]: modelId }),
    };
    await settingsManager.saveSettings(updates);
    res.json({ success: true, preferredModel: modelId, updates });
  });

  return router;
}
