import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { isSealedValue, type LocalEncryption } from '../utils/system/encryption/local-encryption.js';
import type { ProviderKeys, SettingsValues } from './settings-values.js';

export const ENCRYPTED_API_KEY_FIELDS: readonly (keyof ProviderKeys)[] = [
  ...CLOUD_PROVIDERS.map((id) => `${id}ApiKey` as const),
  'tavilyApiKey',
  'semrushApiKey',
];

const told = new Set<string>();

/** Opens the keys in place. One that does not open keeps its sealed text, so that a later save cannot erase it. */
export function openProviderKeys(stored: JsonRecord, { decryptLocal }: LocalEncryption): void {
  for (const field of ENCRYPTED_API_KEY_FIELDS) {
    const value = stored[field];
    if (value === undefined || value === '') continue;
    if (typeof value !== 'string') {
      stored[field] = '';
      continue;
    }
    const opened = decryptLocal(value);
    if (opened) stored[field] = opened;
    else warnOnce(`The stored ${field} cannot be opened at the moment`);
  }
}

/** The settings are read many times a minute. */
function warnOnce(message: string): void {
  if (!told.has(message)) console.warn(message);
  told.add(message);
}

/** A copy fit for the disk. Throws rather than let a key through in the clear. */
export function sealProviderKeys(values: SettingsValues, { encryptLocal }: LocalEncryption): SettingsValues {
  const sealed = { ...values };
  for (const field of ENCRYPTED_API_KEY_FIELDS) {
    const value: unknown = values[field];
    if (value === undefined || value === '') continue;
    if (typeof value !== 'string') throw new TypeError(`${field} must be text`);
    if (!isSealedValue(value)) sealed[field] = encryptLocal(value);
  }
  return sealed;
}
