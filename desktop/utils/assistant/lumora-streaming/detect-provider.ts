import { LOCAL_PREFIX } from '../../models/model-id/model-id.js';
import type { StreamProvider } from './turn-types.js';

const MODEL_IDS: readonly [pattern: RegExp, provider: StreamProvider][] = [
  [new RegExp(`^${LOCAL_PREFIX}`), 'local'],
  [/^claude-/, 'anthropic'],
  [/^gemini-/, 'google'],
  [/^grok-/, 'xai'],
  [/^(gpt-|o[1-9])/, 'openai'],
];

/** Unlike other parts of the system, the assistant sends no id to OpenAI that it does not know. */
export function detectProvider(model: unknown): StreamProvider {
  if (typeof model !== 'string') return 'unknown';
  return MODEL_IDS.find(([pattern]) => pattern.test(model))?.[1] ?? 'unknown';
}
