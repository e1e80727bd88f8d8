import { MAKERS, MODEL_FAMILIES } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { type ChatMessage, prependSystemText } from './chat-messages.js';

/** Empty for local models, which say themselves who they are. */
export function describeProviderIdentity(provider: string, model: string): string {
  const family = ownValue(MODEL_FAMILIES, provider);
  if (!family || !model) return '';
  return `You are ${family} (${model}), built by ${ownValue(MAKERS, provider)}. Speak and act as yourself; do not claim to be any other model.`;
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
