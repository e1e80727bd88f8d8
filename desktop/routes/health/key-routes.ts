import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import type { ProviderStatus, ProvidersAnswer, ServiceStatus } from '#shared/models/provider-health.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ProviderKeys, SettingsValues } from '../../settings/settings-values.js';
import { readChosenModel } from '../../utils/models/model-policy/provider-settings.js';
import {
  KEY_SETTING,
  OPTIONAL_SERVICES,
  PROVIDER_INFO,
  readStoredKey,
  type ServiceInfo,
} from '../../utils/models/providers/provider-info.js';
import { LocalKeyUnusable } from '../../utils/system/encryption/local-encryption.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { HealthRoutesContext } from './health-routes-context.js';

const LOCAL_KEY_UNUSABLE =
  'The key that protects your stored keys cannot be read at the moment, so no other can be stored.';

/** Longer than the offer stands in the window. */
const TAKE_BACK_MS = 60_000;

/** Which keys are there, and saving one. No answer holds a character of a key. */
export function createKeyRoutes(context: HealthRoutesContext) {
  const { settingsManager, setLocalKeyAside, clock = systemClock } = context;
  const router = Router();
  /** By their settings. The window never has a key that it could bring back. */
  const removedKeys = new Map<keyof ProviderKeys, string>();

  router.get('/health/providers', (_req, res) => {
    const settings = settingsManager.getSettings();
    const optional = Object.entries(OPTIONAL_SERVICES).map(([id, service]) => [
      id,
      describeService(id, service, settings),
    ]);
    res.json({
      providers: mapProviders((_provider, id) => describeProvider(id, settings)),
      optional: Object.fromEntries(optional),
    } satisfies ProvidersAnswer);
  });

  router.post('/health/save-key', async (req, res) => {
    const { provider, key, replacesLocalKey } = req.body ?? {};
    const newKey: unknown = key ?? '';
    const keySetting = ownValue(KEY_SETTING, String(provider));
    if (!keySetting) throw new Refusal(400, `Unknown provider: ${provider}`);
    if (typeof newKey !== 'string') throw new Refusal(400, 'key must be text');
    const oldKey = settingsManager.getSettings()[keySetting];
    // Only after the user has agreed to it: what was sealed with the old key stays closed.
    if (replacesLocalKey === true) await setLocalKeyAside();
    try {
      await settingsManager.saveSettings({ [keySetting]: newKey });
    } catch (error) {
      throw error instanceof LocalKeyUnusable ? new Refusal(409, LOCAL_KEY_UNUSABLE) : error;
    }
    removedKeys.delete(keySetting);
    if (oldKey && !newKey) {
      removedKeys.set(keySetting, oldKey);
      clock.after(
        TAKE_BACK_MS,
        () => removedKeys.get(keySetting) === oldKey && removedKeys.delete(keySetting),
      );
    }
    res.json({ success: true });
  });

  router.post('/health/restore-key', async (req, res) => {
    const keySetting = ownValue(KEY_SETTING, String(req.body?.provider));
    const key = keySetting && removedKeys.get(keySetting);
    if (!key) throw new Refusal(404, 'The key is gone by now. Enter it again.');
    await settingsManager.saveSettings({ [keySetting]: key });
    removedKeys.delete(keySetting);
    res.json({ success: true });
  });

  return router;
}

function describeProvider(id: CloudProvider, settings: SettingsValues): ProviderStatus {
  const model = readChosenModel(id, settings, 'test');
  return { ...describeService(id, PROVIDER_INFO[id], settings), model };
}

function describeService(id: string, info: ServiceInfo, settings: SettingsValues): ServiceStatus {
  const { name, description, enables, keyPrefix } = info;
  const key = readStoredKey(id, settings);
  return {
    name,
    hasKey: key === 'usable',
    isKeyUnreadable: key === 'unreadable',
    keyPreview: key === 'usable' ? `${keyPrefix}****...` : '',
    description,
    enables,
    keyPrefix,
  };
}
