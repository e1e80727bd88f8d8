import { CHAT_PATHS, CLOUD_PROVIDERS, type ModelProvider } from '#shared/models/catalog.js';

/** The model family that a chat route speaks for. Everything that is no family of its own is Lumora. */
export type Genus = ModelProvider | 'lumora';

export function genusFromPath(reqPath = ''): Genus {
  const provider = CLOUD_PROVIDERS.find((id) => reqPath.includes(CHAT_PATHS[id].slice('/api/'.length)));
  return provider ?? (reqPath.includes('local-chat') ? 'local' : 'lumora');
}
