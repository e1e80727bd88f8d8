import { CHAT_PATHS, mapProviders } from '#shared/models/catalog.js';

/** Where each provider's own routes are, and what a caller without a key is told. The stream is at `<path>/stream`. */
export const PROVIDER_ROUTES = mapProviders(({ maker, family, missingKey }, id) => ({
  path: CHAT_PATHS[id].slice('/api'.length),
  missingKey:
    missingKey ??
    `${maker} API key required for direct ${family} communication. Please configure it in Settings.`,
}));
