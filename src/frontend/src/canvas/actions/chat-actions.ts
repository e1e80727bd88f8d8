import { createContext, use } from 'react';
import type { RoundtableConfig } from '#shared/graph/roundtable-config.js';
import type { ModelFamily } from '#shared/models/catalog.js';

/** Sends a message from an input node, as Enter in that node does. Nobody waits for it, and it never throws. */
type Submit = (message: string, inputNodeId: string) => void;
type SubmitRoundtable = (message: string, inputNodeId: string, config: RoundtableConfig) => void;

/** What the canvas does for the conversation nodes on it. */
export type ChatActions = Record<`submit${ModelFamily}Stream`, Submit> & {
  submitLumoraInput: Submit;
  submitClaude: Submit;
  submitGPT: Submit;
  submitGemini: Submit;
  submitGrok: Submit;
  /** Without a model it takes the node's own. */
  submitLocalChatStream: (message: string, inputNodeId: string, model?: string) => void;
  submitEnhancedLumora: SubmitRoundtable;
  submitEnhancedLumoraStream: SubmitRoundtable;
  /** Takes the `cancelHandleId` of an input or response node. */
  cancelStream: (handleId: string) => void;
  cancelRoundtableStream: (responseNodeId: string) => void;
  /** Takes a `ChatProvider`. */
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
