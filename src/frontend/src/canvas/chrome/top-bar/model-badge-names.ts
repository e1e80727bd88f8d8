/*
 * Turns provider and model ids into badge texts, looking for a known name before deriving one from
 * the id.
 */
import { fitText } from '#shared/texts/cut-text.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { findModelName } from '../../nodes/kit/context/model-names.js';

const PROVIDER_NAMES: Record<string, string> = {
  anthropic: 'Claude',
  openai: 'OpenAI',
  google: 'Google',
  local: 'Local',
};

const LONGEST_LABEL = 20;

/**
 * 'xai' becomes 'Xai'; a missing or empty provider derives an empty text, which `||` replaces with
 * 'Unknown'.
 */
export function providerDisplayName(provider = ''): string {
  return (
    ownValue(PROVIDER_NAMES, provider) ?? (provider.charAt(0).toUpperCase() + provider.slice(1) || 'Unknown')
  );
}

export function modelDisplayLabel(modelId: string): string {
  return findModelName(modelId) ?? fitText(modelId, LONGEST_LABEL, '...');
}
