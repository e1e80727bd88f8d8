import type { CloudProvider } from '../../../src/shared/models/catalog.js';

/** The fields of the settings that hold provider keys, opened. */
export type ProviderKeySettings = {
  anthropicApiKey?: string;
  openaiApiKey?: string;
  xaiApiKey?: string;
  googleApiKey?: string;
};

const KEY_FIELDS = {
  anthropic: 'anthropicApiKey',
  openai: 'openaiApiKey',
  xai: 'xaiApiKey',
  google: 'googleApiKey',
} as const satisfies Record<CloudProvider, keyof ProviderKeySettings>;

/** A key that could not be opened stays in the settings under this mark, sealed: it is of no use to a provider. */
const SEALED_PREFIX = 'v1:';

/** The key to send, or an empty text when there is none. */
export function readProviderKey(settings: ProviderKeySettings, provider: CloudProvider): string {
  const key = settings[KEY_FIELDS[provider]]?.trim() ?? '';
  return key.startsWith(SEALED_PREFIX) ? '' : key;
}

/** Every key in the settings, those of other services included. */
export function listStoredKeys(settings: ProviderKeySettings): string[] {
  return Object.entries(settings).flatMap(([field, value]: [string, unknown]) =>
    field.endsWith('ApiKey') && typeof value === 'string' && value.trim() !== '' ? [value.trim()] : [],
  );
}
