import { CONTINUATION_SENTENCE } from '#shared/chat/continuation.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { type CloudProvider, FAMILY_KEYS, MODEL_FAMILIES, mapFamilyNodes } from '#shared/models/catalog.js';
import { anyOf } from '#shared/texts/any-of.js';

/** All in which the input nodes of the providers differ. */
export type InputKind = {
  provider: ChatProvider;
  title: string;
  thinking: string;
  /** What is said of a sent message. */
  sent?: string;
  placeholder: string;
  emptyMessage: string;
  sendLabel: string;
  /** Goes on with the conversation before the node without a message by the user. */
  continuation?: { label: string; prompt: string };
  /** Offers the options that the last answer lists as buttons. */
  hasChoices: boolean;
  canRetry: boolean;
  canCancel: boolean;
  showsContext: boolean;
};

/** Each prompt to go on names some of the others. */
const WELL_KNOWN: readonly CloudProvider[] = ['anthropic', 'openai', 'google'];

const CLOUD_INPUTS = mapFamilyNodes('Input', (_provider, id) => describeCloudInput(id));

export const INPUT_KINDS: Readonly<Record<string, InputKind>> = {
  ...CLOUD_INPUTS,
  grokInput: { ...CLOUD_INPUTS.grokInput, canCancel: false, showsContext: false },
  lumoraInput: {
    provider: 'lumora',
    title: 'Chat',
    thinking: 'Thinking...',
    placeholder: 'Type your message...',
    emptyMessage: 'Message sent...',
    sendLabel: 'Send',
    continuation: {
      label: 'Continue chat',
      prompt: `${CONTINUATION_SENTENCE} Please build upon the prior context meaningfully. If the previous response was from another AI model, consider their perspective and add your own insights to create a collaborative, complementary response rather than simply repeating their points. Do not pretend to be any other model.`,
    },
    hasChoices: false,
    canRetry: false,
    canCancel: false,
    showsContext: true,
  },
  localChatInput: {
    provider: 'local',
    title: 'Local Chat',
    thinking: 'Local model is thinking...',
    sent: 'Message sent',
    placeholder: 'Type to chat with your local model...',
    emptyMessage: 'Message sent to local model...',
    sendLabel: 'Send to Local',
    hasChoices: true,
    canRetry: true,
    canCancel: true,
    showsContext: false,
  },
};

function describeCloudInput(id: CloudProvider): InputKind {
  const name = MODEL_FAMILIES[id];
  const others = WELL_KNOWN.filter((other) => other !== id).map((other) => MODEL_FAMILIES[other]);
  return {
    provider: FAMILY_KEYS[id],
    title: `${name} Direct`,
    thinking: `${name} is thinking...`,
    placeholder: `Type your message to ${name}...`,
    emptyMessage: `Message sent to ${name}...`,
    sendLabel: 'Send',
    continuation: {
      label: `Continue with ${name}`,
      prompt: `You are ${name}. ${CONTINUATION_SENTENCE} Please build upon the prior context meaningfully. If the previous response was from another AI model (such as ${anyOf(others)}), consider their perspective and add your own insights as ${name} to create a collaborative, complementary response rather than simply repeating their points. Do not pretend to be any other model.`,
    },
    hasChoices: true,
    canRetry: true,
    canCancel: true,
    showsContext: true,
  };
}
