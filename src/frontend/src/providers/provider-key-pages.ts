import type { CloudProvider } from '#shared/models/catalog.js';

/** Where each provider lets its users create a key. */
export const PROVIDER_KEY_PAGES: Record<CloudProvider, string> = {
  openai: 'https://platform.openai.com/api-keys',
  anthropic: 'https://console.anthropic.com/settings/keys',
  google: 'https://aistudio.google.com/apikey',
  xai: 'https://console.x.ai/',
};
