import { type JsonRecord, ownValue } from '#shared/values/unknown-values.js';
import type { SettingsValues, SettingsWithDefault } from './settings-values.js';

const RETIRED_MODEL_REPLACEMENTS: Record<string, string> = {
  'claude-mythos-5': 'claude-fable-5',
  'claude-mythos-preview': 'claude-fable-5',
};

const DERIVED_MODEL_FIELDS = ['openaiModel', 'anthropicModel', 'googleModel'] as const;

const MODEL_FIELD_OF_PREFIX = [
  ['claude-', 'anthropicModel'],
  ['gpt-', 'openaiModel'],
  ['o1-', 'openaiModel'],
  ['gemini-', 'googleModel'],
] as const;

/**
 * Brings what older versions stored into today's form, in place. True when the file should take on the result at
 * once, so that a later change of the preferred model no longer changes what was derived from it.
 */
export function migrateStoredSettings(stored: JsonRecord, defaults: SettingsWithDefault): boolean {
  if (stored.contextPath) delete stored.contextPath;
  if (stored.ollamaEndpoint) delete stored.ollamaEndpoint;
  // A tag such as `model:latest` belongs to an earlier local-model runtime and names no downloaded file.
  if (String(stored.lumoraLocalBaseModel).includes(':')) stored.lumoraLocalBaseModel = '';
  return deriveProviderModels(stored, defaults);
}

function deriveProviderModels(stored: JsonRecord, defaults: SettingsWithDefault): boolean {
  const preferred = stored.preferredModel || stored.chatModel;
  if (!preferred || DERIVED_MODEL_FIELDS.every((field) => stored[field])) return false;
  const match = MODEL_FIELD_OF_PREFIX.find(([prefix]) => String(preferred).startsWith(prefix));
  if (match) {
    for (const field of DERIVED_MODEL_FIELDS) {
      stored[field] ||= field === match[1] ? preferred : defaults[field];
    }
  }
  return true;
}

export function replaceRetiredModels(values: SettingsValues): void {
  for (const field of ['preferredModel', 'anthropicModel', 'chatModel', 'defaultModel'] as const) {
    const replacement = ownValue(RETIRED_MODEL_REPLACEMENTS, values[field] ?? '');
    if (replacement) values[field] = replacement;
  }
}
