import type { ModelProvider } from '#shared/models/catalog.js';

/** Names a downloaded model wherever the id of a cloud model may stand: `local:` and its file name. */
export const LOCAL_PREFIX = 'local:';

const PROVIDER_PREFIXES: readonly [prefix: string, provider: ModelProvider][] = [
  [LOCAL_PREFIX, 'local'],
  ['claude-', 'anthropic'],
  ['gemini-', 'google'],
  ['imagen-', 'google'],
  ['grok-', 'xai'],
];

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
  return PROVIDER_PREFIXES.find(([prefix]) => name.startsWith(prefix))?.[1] ?? 'openai';
}
