import { resolveModelProvider } from '#desktop/utils/models/model-id/model-id.js';
import type { ModelProvider } from '#shared/models/catalog.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import type { ChatRound, ChatRoundResult } from './chat-round.js';
import { askCloudModel } from './cloud-round.js';
import { askLocalModel } from './local-round.js';

/** Rejects when the call fails, after its rate limits were waited out. */
export async function runProviderRound(chat: ChatToolkit, round: ChatRound): Promise<ChatRoundResult> {
  const provider = findProvider(chat, round.model);
  if (!provider) throw new Error(describeMissingKey(round.model));
  const answer = await (provider === 'local'
    ? askLocalModel(chat, round)
    : askCloudModel(chat, provider, round));
  // Nobody could tell from the JSON that its end is missing.
  if (round.json && answer.truncated) throw new Error('The answer was too long and broke off');
  return answer;
}

/** False where the user has yet to enter a key. */
export function isSetUpFor({ providers }: ChatToolkit, model: string): boolean {
  const provider = resolveModelProvider(model);
  if (provider === 'local' || providers.hasKey(provider)) return true;
  return (['openai', 'anthropic', 'google'] as const).some(providers.hasKey);
}

export function describeMissingKey(model: string): string {
  return `No API key configured for model: ${model}`;
}

/** An id without a provider of its own goes to OpenAI, which says itself when it does not know it. */
function findProvider({ providers }: ChatToolkit, model: string): ModelProvider | undefined {
  const own = resolveModelProvider(model);
  if (own === 'local' || providers.hasKey(own)) return own;
  return providers.hasKey('openai') ? 'openai' : undefined;
}
