import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import {
  CHAT_PATHS,
  type CloudProvider,
  FAMILY_KEYS,
  type FamilyKey,
  mapFamilies,
  type Provider,
} from '#shared/models/catalog.js';
import { ASSISTANT_WAYS, type AssistantWays } from '../assistant/stream/assistant-ways.js';
import { PROVIDER_THEME } from '../graph/node-themes.js';

/** How a conversation with one provider goes and looks on the canvas. */
export type StreamProvider = {
  /** As the user reads it. */
  name: string;
  path: string;
  /** Names the turn, and its answers, in the ids of nodes. */
  turnTag: string;
  answerTag: string;
  inputType: string;
  answerType: string;
  colour: string;
  /** Stands on the message until it is answered. */
  sendingLabel?: string;
  sentLabel: string;
  followUpLabel: string;
  threadPrefix: string;
  /** Whether a turn without any text still ends with an answer node. */
  showsEmptyAnswer: boolean;
  /** Whether the view returns to a tool of its own node when that is done. */
  followsToolResults: boolean;
  ignoredEvents: readonly ChatStreamEvent['type'][];
  transcript: { model: string; provider: string };
  /** A model on this machine: it must be chosen, and speaks in small pieces that make one answer. */
  isLocal: boolean;
  /** What Lumora does in her own way; she alone has it. */
  assistant?: AssistantWays;
};

const CLOUD = {
  followUpLabel: 'Your turn...',
  threadPrefix: 'thread-',
  showsEmptyAnswer: false,
  followsToolResults: true,
  ignoredEvents: [],
  isLocal: false,
} satisfies Partial<StreamProvider>;

/** What early versions did otherwise with a provider. Graphs hold the marks of it. */
const DIFFERENCES: Partial<Record<FamilyKey, Partial<StreamProvider>>> = {
  gpt: { colour: PROVIDER_THEME.gpt.accent },
  gemini: {
    answerTag: 's',
    showsEmptyAnswer: true,
    followsToolResults: false,
    ignoredEvents: ['search-summary'],
  },
  grok: { sentLabel: 'Sent to Grok', threadPrefix: 'thread-grok-', showsEmptyAnswer: true },
};

function describeCloud({ family, accentMuted }: Provider, id: CloudProvider): StreamProvider {
  const key = FAMILY_KEYS[id];
  return {
    ...CLOUD,
    name: family,
    path: `${CHAT_PATHS[id]}/stream`,
    turnTag: `${key}_s`,
    answerTag: `${key}_s`,
    inputType: `${key}Input`,
    answerType: `${key}Response`,
    colour: accentMuted,
    sentLabel: `Sent to ${family} ✓`,
    transcript: { model: key, provider: id },
    ...DIFFERENCES[key],
  };
}

const local: StreamProvider = {
  name: 'Local',
  path: '/api/local-chat/stream',
  turnTag: 'local',
  answerTag: 'local_s',
  inputType: 'localChatInput',
  answerType: 'localChatResponse',
  colour: '#fbbf24',
  sendingLabel: 'Sending to local…',
  sentLabel: 'Sent to Local ✓',
  followUpLabel: 'Local Chat',
  threadPrefix: 'thread-',
  showsEmptyAnswer: false,
  followsToolResults: false,
  ignoredEvents: ['usage', 'search-summary'],
  transcript: { model: 'local', provider: 'local' },
  isLocal: true,
};

const lumora: StreamProvider = {
  ...CLOUD,
  name: 'Lumora',
  path: '/api/chat/stream',
  turnTag: 'lumora_s',
  answerTag: 'lumora_s',
  inputType: 'lumoraInput',
  answerType: 'lumoraResponse',
  colour: PROVIDER_THEME.lumora.accent,
  sendingLabel: 'Sent to Lumora',
  sentLabel: 'Sent to Lumora',
  ignoredEvents: ['search-summary', 'vision-status', 'ocr-status'],
  transcript: { model: 'lumora', provider: 'lumora' },
  assistant: ASSISTANT_WAYS,
};

export const STREAM_PROVIDERS = { ...mapFamilies(describeCloud), local, lumora };
