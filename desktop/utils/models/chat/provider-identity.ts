import type { CloudProvider } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { type ChatMessage, prependSystemText } from './chat-messages.js';

export const PROVIDER_DISPLAY: Record<CloudProvider, { name: string; maker: string }> = {
  anthropic: { name: 'Claude', maker: 'Anthropic' },
  openai: { name: 'GPT', maker: 'OpenAI' },
  google: { name: 'Gemini', maker: 'Google' },
  xai: { name: 'Grok', maker: 'xAI' },
};

/** Empty for local models, which say themselves who they are. */
export function describeProviderIdentity(provider: string, model: string): string {
  const display = ownValue(PROVIDER_DISPLAY, provider);
  if (!display || !model) return '';
  return `You are ${display.name} (${model}), built by ${display.maker}. Speak and act as yourself; do not claim to be any other model.`;
}

/**
 * Keeps a model from taking on the name of another one whose answers stand in the conversation. The line joins the
 * first system message, because some providers' routes send no other.
 */
export function injectProviderIdentity(
  messages: ChatMessage[],
  provider: string,
  model: string,
): ChatMessage[] {
  const line = describeProviderIdentity(provider, model);
  return line ? prependSystemText(messages, line) : messages;
}
