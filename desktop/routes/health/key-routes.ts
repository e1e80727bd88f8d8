import { Router } from 'express';
import { CLOUD_PROVIDERS, type CloudProvider } from '../../../src/shared/models/catalog.js';
import type { ProviderStatus, ServiceStatus } from '../../../src/shared/models/provider-health.js';
import { ownValue } from '../../../src/shared/records.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import { failWith } from '../../utils/http/refusal.js';
import { PROVIDER_MODEL_SETTING } from '../../utils/model-policy/provider-settings.js';
import type { HealthRoutesContext } from './health-routes-context.js';
import {
  hasStoredKey,
  KEY_SETTING,
  OPTIONAL_SERVICES,
  PROVIDER_INFO,
  type ServiceInfo,
} from './provider-info.js';

/** Which keys are there, and saving one. No answer holds a character of a key. */
export function createKeyRoutes({ settingsManager }: HealthRoutesContext) {
  const router = Router();

  router.get(
    '/health/providers',
    (_req, res) => {
      const settings = settingsManager.getSettings();
      const providers = CLOUD_PROVIDERS.map((id) => [id, describeProvider(id, settings)]);
      const optional = Object.entries(OPTIONAL_SERVICES).map(([id, service]) => [
        id,
        describeService(id, service, settings),
      ]);
      res.json({ providers: Object.fromEntries(providers), optional: Object.fromEntries(optional) });
    },
    failWith((message) => message || 'Failed to read provider status'),
  );

  router.post(
    '/health/save-key',
    (req, res) => {
      const { provider, key } = req.body ?? {};
      const newKey: unknown = key ?? '';
      const keySetting = ownValue(KEY_SETTING, String(provider));
      if (!keySetting) {
        res.status(400).json({ error: `Unknown provider: ${provider}` });
        return;
      }
      if (typeof newKey !== 'string') {
        res.status(400).json({ error: 'key must be text' });
        return;
      }
      settingsManager.saveSettings({ [keySetting]: newKey });
      res.json({ success: true });
    },
    failWith((message) => message || 'Failed to save key'),
  );

  return router;
}

function describeProvider(id: CloudProvider, settings: SettingsValues): ProviderStatus {
  const info = PROVIDER_INFO[id];
  const model = settings[PROVIDER_MODEL_SETTING[id]] || info.defaultModel;
  return { ...describeService(id, info, settings), model };
}

function describeService(id: string, info: ServiceInfo, settings: SettingsValues): ServiceStatus {
  const { name, description, enables, keyPrefix } = info;
  const hasKey = hasStoredKey(id, settings);
  return { name, hasKey, keyPreview: hasKey ? `${keyPrefix}****...` : '', description, enables, keyPrefix };
}
