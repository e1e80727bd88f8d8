import { createContext, use } from 'react';
import type { RoundtableConfig } from '#shared/graph/roundtable-config.js';

/** Sends a message from an input node, as Enter in that node does. Nobody waits for it, and it never throws. */
type Submit = (message: string, inputNodeId: string) => void;
type SubmitRoundtable = (message: string, inputNodeId: string, config: RoundtableConfig) => void;

/** What the canvas does for the conversation nodes on it. */
export type ChatActions = {
  submitLumoraInput: Submit;
  submitClaude: Submit;
  submitClaudeStream: Submit;
  submitGPT: Submit;
  submitGPTStream: Submit;
  submitGemini: Submit;
  submitGeminiStream: Submit;
  submitGrok: Submit;
  submitGrokStream: Submit;
  /** Without a model it takes the node's own. */
  submitLocalChatStream: (message: string, inputNodeId: string, model?: string) => void;
  submitEnhancedLumora: SubmitRoundtable;
  submitEnhancedLumoraStream: SubmitRoundtable;
  /** Takes the `cancelHandleId` of an input or response node. */
  cancelStream: (handleId: string) => void;
  cancelRoundtableStream: (responseNodeId: string) => void;
  /** "claude", "gpt", "gemini", "grok", "lumora" or "local". */
  spawnAINode: (sourceNodeId: string, provider: string) => void;
  branchRetry: (inputNodeId: string) => void;
};

const ChatActionsContext = createContext<ChatActions | null>(null);

export const ChatActionsProvider = ChatActionsContext.Provider;

export function useChatActions(): ChatActions {
  const actions = use(ChatActionsContext);
  if (!actions) throw new Error('useChatActions must be used within a ChatActionsProvider');
  return actions;
}
