/*
 * Answers a round with a model on this machine: it settles the file name first, then hands over
 * the conversation as one system prompt and one user message. A missing file name and a missing
 * answer both come back as failed results with a text, not as thrown errors. The tools of the
 * round are not passed on.
 */
import { concatText, joinAside } from '#desktop/utils/models/chat/chat-messages.js';
import { localModelFilename } from '#desktop/utils/models/model-id/model-id.js';
import { LOCAL_ANY } from '#desktop/utils/models/model-policy/resolve-model.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { NO_LOCAL_MODEL } from '../../local-model.js';
import type { ChatRound, ChatRoundResult } from './chat-round.js';

const MAX_LOCAL_OUTPUT_TOKENS = 4096;

/** Nothing that was meant for this machine goes to a provider when the local model fails. */
export async function askLocalModel(chat: ChatToolkit, round: ChatRound): Promise<ChatRoundResult> {
  const { localInference, usageLog, debugLog } = chat;
  const { system, messages, json, account, leaving: signal } = round;
  const filename = await findFilename(localInference, round.model);
  if (!filename) return { content: NO_LOCAL_MODEL, failed: true };
  const answer = await chat.generateWithLocalModel({
    localInference,
    filename,
    systemPrompt: system,
    userMessage: messages.map((message) => concatText(joinAside(message).content)).join('\n\n'),
    maxTokens: MAX_LOCAL_OUTPUT_TOKENS,
    schema: json?.schema,
    usageLog,
    feature: account.feature,
    debugLog,
    tag: 'api/chat-local',
    signal,
  });
  // A false isTruncated becomes undefined, so the field is either true or unset.
  if (answer) return { content: answer.text, truncated: answer.isTruncated || undefined };
  return {
    content: `The local model "${filename}" produced no output — make sure it's downloaded under Tools > Local Models.`,
    failed: true,
  };
}

/** Of the model that is loaded, where the request leaves open which. */
async function findFilename(
  localInference: ChatToolkit['localInference'],
  model: string,
): Promise<string | null | undefined> {
  if (model !== LOCAL_ANY) return localModelFilename(model);
  // Without local inference, or with no model loaded, this gives no name, and askLocalModel
  // answers with NO_LOCAL_MODEL.
  return (await localInference?.getStatus())?.modelName;
}
