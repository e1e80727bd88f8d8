import { concatText } from '../../../../utils/chat/chat-messages.js';
import { localModelFilename } from '../../../../utils/model-id/model-id.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import type { ChatRound, ChatRoundResult } from './chat-round.js';

const MAX_LOCAL_OUTPUT_TOKENS = 4096;

/** Nothing that was meant for this machine goes to a provider when the local model fails. */
export async function askLocalModel(chat: ChatToolkit, round: ChatRound): Promise<ChatRoundResult> {
  const { localInference, usageLog, debugLog } = chat;
  const { system, messages, json, account } = round;
  const filename = localModelFilename(round.model) ?? '';
  const text = await chat.generateWithLocalModel({
    localInference,
    filename,
    systemPrompt: system,
    userMessage: messages.map(({ content }) => concatText(content)).join('\n\n'),
    maxTokens: MAX_LOCAL_OUTPUT_TOKENS,
    schema: json?.schema,
    usageLog,
    feature: account.feature,
    debugLog,
    tag: 'api/chat-local',
  });
  if (text) return { content: text };
  return {
    content: `The local model "${filename}" produced no output — make sure it's downloaded under Tools > Local Models.`,
    failed: true,
  };
}
