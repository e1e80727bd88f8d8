import { type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import { ENCRYPTED_API_KEY_FIELDS } from '../../../settings/sealed-keys.js';
import type { ProviderKeys } from '../../../settings/settings-values.js';
import { isSealedValue } from '../../system/encryption/local-encryption.js';

/** The part of the settings that holds keys, opened. */
export type ProviderKeySettings = Partial<ProviderKeys>;

export const PROVIDER_KEY_SETTING = mapProviders((_provider, id) => `${id}ApiKey` as const);

export function readProviderKey(provider: CloudProvider, settings: ProviderKeySettings): string {
  return toUsableKey(settings[PROVIDER_KEY_SETTING[provider]]);
}

/** The key to send, or an empty text when there is none. */
export function toUsableKey(stored: string | undefined): string {
  const key = stored?.trim() ?? '';
  // A key that could not be opened stays in the settings sealed, and is of no use to a provider.
  return isSealedValue(key) ? '' : key;
}

export function hasApiKey(provider: CloudProvider, settings: ProviderKeySettings): boolean {
  return readProviderKey(provider, settings) !== '';
}

/** Every key in the settings, those of other services included. */
export function listStoredKeys(settings: ProviderKeySettings): string[] {
  return ENCRYPTED_API_KEY_FIELDS.flatMap((field) => settings[field]?.trim() || []);
}
