import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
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

const gpt: StreamProvider = {
  ...CLOUD,
  name: 'GPT',
  path: '/api/gpt-chat/stream',
  turnTag: 'gpt_s',
  answerTag: 'gpt_s',
  inputType: 'gptInput',
  answerType: 'gptResponse',
  colour: PROVIDER_THEME.gpt.accent,
  sentLabel: 'Sent to GPT ✓',
  transcript: { model: 'gpt', provider: 'openai' },
};

const grok: StreamProvider = {
  ...CLOUD,
  name: 'Grok',
  path: '/api/grok-chat/stream',
  turnTag: 'grok_s',
  answerTag: 'grok_s',
  inputType: 'grokInput',
  answerType: 'grokResponse',
  colour: PROVIDER_THEME.grok.accentMuted,
  sentLabel: 'Sent to Grok',
  threadPrefix: 'thread-grok-',
  showsEmptyAnswer: true,
  transcript: { model: 'grok', provider: 'xai' },
};

const claude: StreamProvider = {
  ...CLOUD,
  name: 'Claude',
  path: '/api/claude-chat/stream',
  turnTag: 'claude_s',
  answerTag: 'claude_s',
  inputType: 'claudeInput',
  answerType: 'claudeResponse',
  colour: PROVIDER_THEME.claude.accentMuted,
  sentLabel: 'Sent to Claude ✓',
  transcript: { model: 'claude', provider: 'anthropic' },
};

const gemini: StreamProvider = {
  ...CLOUD,
  name: 'Gemini',
  path: '/api/gemini-chat/stream',
  turnTag: 'gemini_s',
  answerTag: 's',
  inputType: 'geminiInput',
  answerType: 'geminiResponse',
  colour: PROVIDER_THEME.gemini.accentMuted,
  sentLabel: 'Sent to Gemini ✓',
  showsEmptyAnswer: true,
  followsToolResults: false,
  ignoredEvents: ['search-summary'],
  transcript: { model: 'gemini', provider: 'google' },
};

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

export const STREAM_PROVIDERS = { gpt, grok, claude, gemini, local, lumora };
