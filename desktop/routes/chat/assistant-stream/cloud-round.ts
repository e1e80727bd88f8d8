import type { CloudProvider } from '../../../../src/shared/models/catalog.js';
import { extractUsage } from '../../../utils/usage-log/log-api-usage.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { askAnthropic } from './anthropic-round.js';
import { askGemini } from './gemini-round.js';
import { askOpenAI } from './openai-round.js';
import type { CloudRound, ProviderAnswer, RoundAnswer } from './provider-round.js';

const MODEL_IDS: [pattern: RegExp, provider: CloudProvider][] = [
  [/^claude-/, 'anthropic'],
  [/^(gpt|o1|o3)-/, 'openai'],
  [/^gemini-/, 'google'],
  [/^grok-/, 'xai'],
];

const ASK: Record<CloudProvider, (chat: ChatToolkit, round: CloudRound) => Promise<ProviderAnswer>> = {
  anthropic: askAnthropic,
  openai: (chat, round) => askOpenAI(chat, 'openai', round),
  google: askGemini,
  xai: (chat, round) => askOpenAI(chat, 'xai', round),
};

const NO_TOKENS = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheCreationTokens: 0 };

export function findCloudProvider(model: string): CloudProvider | undefined {
  return MODEL_IDS.find(([pattern]) => pattern.test(model))?.[1];
}

/** Rejects when the call fails. There is no second try, and no other provider steps in. */
export async function runCloudRound(chat: ChatToolkit, round: CloudRound): Promise<RoundAnswer> {
  const { feature, projectId, write } = round;
  const provider = findCloudProvider(round.model);
  if (!provider || !chat.providers.hasKey(provider)) {
    throw new Error(`No API key configured for model: ${round.model}`);
  }
  const answer = await ASK[provider](chat, round);
  const { toolCalls, model, response, contextVariant, notice } = answer;
  // Models put a line break before their tool calls, which Anthropic would refuse to read again as a message.
  const text = answer.text.trim() ? answer.text : '';

  const usage = extractUsage(provider, response) ?? NO_TOKENS;
  const timestamp = new Date().toISOString();
  write({
    type: 'usage',
    provider,
    model,
    ...usage,
    contextVariant: contextVariant ?? 'standard',
    timestamp,
  });
  if (notice) write({ type: 'assistantText', text: notice });
  if (text) write({ type: 'assistantText', text });
  // After the events, so that nobody waits for the ledger.
  const route = '/api/chat/stream';
  chat.recordUsageSafe({ provider, model, route, feature, usage, projectId, contextVariant });
  return { text, toolCalls };
}
