import { findCloudProvider, type ModelProvider } from '#shared/models/catalog.js';

/** Names a downloaded model wherever the id of a cloud model may stand: `local:` and its file name. */
export const LOCAL_PREFIX = 'local:';

export function isLocalModelId(id: unknown): id is string {
  return typeof id === 'string' && id.startsWith(LOCAL_PREFIX);
}

export function localModelFilename(id: unknown): string | null {
  return isLocalModelId(id) ? id.slice(LOCAL_PREFIX.length) : null;
}

export function toLocalModelId(filename: string): string {
  return LOCAL_PREFIX + filename;
}

/** Unknown ids belong to `openai`, whose interface most other services speak too. */
export function resolveModelProvider(id: unknown): ModelProvider {
  const name = typeof id === 'string' ? id.toLowerCase() : '';
  if (name.startsWith(LOCAL_PREFIX)) return 'local';
  return findCloudProvider(name) ?? (name.startsWith('imagen-') ? 'google' : 'openai');
}
