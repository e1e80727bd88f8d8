import type { ChatActions } from './chat-actions.js';

type SubmitterName = Extract<
  keyof ChatActions,
  | 'submitClaudeStream'
  | 'submitGPTStream'
  | 'submitGeminiStream'
  | 'submitGrokStream'
  | 'submitLocalChatStream'
  | 'submitLumoraInput'
>;

/** Which action sends a message from an input node; roundtables are missing, as they need a configuration. */
export const SUBMITTERS_BY_NODE_TYPE: Readonly<Record<string, SubmitterName>> = {
  claudeInput: 'submitClaudeStream',
  gptInput: 'submitGPTStream',
  geminiInput: 'submitGeminiStream',
  grokInput: 'submitGrokStream',
  localChatInput: 'submitLocalChatStream',
  // The older name of the same node.
  localInput: 'submitLocalChatStream',
  lumoraInput: 'submitLumoraInput',
};

export const SUBMITTERS_BY_PROVIDER: Readonly<Record<string, SubmitterName>> = {
  claude: 'submitClaudeStream',
  gpt: 'submitGPTStream',
  gemini: 'submitGeminiStream',
  grok: 'submitGrokStream',
  local: 'submitLocalChatStream',
};
