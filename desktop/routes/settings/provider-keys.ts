import { Router } from 'express';
import type { ProviderKeysAnswer } from '#shared/application/settings.js';
import { mapProviders } from '#shared/models/catalog.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { PROVIDER_KEY_SETTING } from '../../utils/models/providers/provider-keys.js';
import { isSealedValue } from '../../utils/system/encryption/local-encryption.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { SettingsRoutesContext } from './settings-routes-context.js';

const KEY_FIELDS = Object.values(PROVIDER_KEY_SETTING);

export function createProviderKeyRoutes({ settingsManager }: Pick<SettingsRoutesContext, 'settingsManager'>) {
  const router = Router();

  router.get('/settings/keys', onFailure({ error: 'Failed to read API key status' }), (_req, res) => {
    const settings = settingsManager.getSettings();
    const keys = mapProviders((_provider, id) => describeKey(settings[PROVIDER_KEY_SETTING[id]]));
    res.json({ keys } satisfies ProviderKeysAnswer);
  });

  router.post('/settings/keys', onFailure({ error: 'Failed to save API keys' }), async (req, res) => {
    const body = recordOf(req.body);
    const sent = KEY_FIELDS.filter((field) => body[field] !== undefined);
    const notText = sent.find((field) => typeof body[field] !== 'string');
    if (notText) throw new Refusal(400, `${notText} must be text`);
    await settingsManager.saveSettings(Object.fromEntries(sent.map((field) => [field, body[field]])));
    res.json({ success: true });
  });

  return router;
}

function describeKey(value: string) {
  const key = value.trim();
  // The end of a key that does not open at the moment would be ciphertext, which tells the user nothing.
  const last4 = key.length >= 8 && !isSealedValue(key) ? key.slice(-4) : '';
  return { configured: key !== '', last4 };
}
