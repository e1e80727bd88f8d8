import { findCloudProvider } from '#shared/models/catalog.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import type { StreamProvider } from './turn-types.js';

/** Unlike other parts of the system, the assistant sends no id to OpenAI that it does not know. */
export function detectProvider(model: unknown): StreamProvider {
  if (isLocalModelId(model)) return 'local';
  if (typeof model !== 'string') return 'unknown';
  return findCloudProvider(model) ?? (/^o[1-9]/.test(model) ? 'openai' : 'unknown');
}
