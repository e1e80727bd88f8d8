import type { Settings } from '../../../settings/settings.js';
import { isLocalModelId } from '../model-id/model-id.js';
import { assistantModel, findAnsweringModel } from '../model-policy/model-choosers.js';
import { NoTextError } from '../model-policy/no-text-error.js';
import { withUsableKey } from '../model-policy/resolve-model.js';
import type { TextRequest, WriteText, WrittenText } from '../model-policy/write-text.js';
import { MAX_ANSWER_TOKENS } from '../model-rounds/output-limit.js';

export type ChatModelServices = {
  writeText: WriteText;
  settingsManager: Pick<Settings, 'getSettings'>;
};

type ChatModelRequest = Pick<TextRequest, 'system' | 'prompt' | 'json' | 'feature' | 'onText'> & {
  /** In place of the model that the user chats with. */
  model?: string;
};

type ChatModelText = Pick<WrittenText, 'text' | 'isTruncated' | 'model'>;

const MAX_LOCAL_TOKENS = 4096;

/**
 * Has the model that the user chats with write one text, while they wait for it. The ledger counts it as a chat. The text
 * is empty where the model had nothing to say: what that means, each caller knows best.
 */
export async function writeWithChatModel(
  { writeText, settingsManager }: ChatModelServices,
  { model: wanted, ...request }: ChatModelRequest,
): Promise<ChatModelText> {
  const settings = settingsManager.getSettings();
  const chosen = findAnsweringModel(wanted ?? assistantModel(settings), settings);
  const model = withUsableKey(chosen, settings);
  const maxTokens = isLocalModelId(model) ? MAX_LOCAL_TOKENS : MAX_ANSWER_TOKENS;
  try {
    return await writeText({ ...request, model, maxTokens, route: '/api/chat', isPatient: true });
  } catch (error) {
    if (error instanceof NoTextError && error.reason === 'empty') {
      return { text: '', isTruncated: false, model };
    }
    throw error;
  }
}
