import type { SettingsValues } from '../../settings/settings.js';
import { joinText, readChatMessages } from '../../utils/models/chat/chat-messages.js';
import { asLocalModelId, LOCAL_ANY } from '../../utils/models/model-policy/resolve-model.js';
import { NoTextError } from '../../utils/models/model-policy/write-text.js';
import type { Memo, MemoRequest } from './memo-generation.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

const MAX_TOKENS = 1000;

/** Has models on this machine write memos. Everything here answers null when none of them did. */
export function createLocalMemoWriter({
  localInference,
  writeText,
}: Pick<MemoryRoutesContext, 'localInference' | 'writeText'>) {
  /** The model that the user picked for background work, else the one that is loaded. */
  async function writeWithProcessingModel(
    request: MemoRequest,
    settings: SettingsValues,
  ): Promise<Memo | null> {
    const filename = settings.localProcessingModel || settings.lumoraLocalBaseModel;
    if (!filename) return write(LOCAL_ANY, request);
    const memo = await write(asLocalModelId(filename), request);
    return memo && { ...memo, model: filename };
  }

  async function write(model: string, request: MemoRequest): Promise<Memo | null> {
    return model === LOCAL_ANY ? writeWithLoadedModel(request) : ask(model, request);
  }

  async function writeWithLoadedModel(request: MemoRequest): Promise<Memo | null> {
    // An engine that cannot tell has no model to offer.
    const status = await localInference?.getStatus().catch(() => null);
    if (!status?.loaded) return null;
    const memo = await ask(LOCAL_ANY, request);
    return memo && { ...memo, model: String(status.modelName) };
  }

  async function ask(model: string, { messages, feature }: MemoRequest): Promise<Memo | null> {
    const chatMessages = readChatMessages(messages);
    const firstText = (wanted: string) => joinText(chatMessages.find(({ role }) => role === wanted)?.content);
    try {
      const { text } = await writeText({
        model,
        system: firstText('system'),
        prompt: firstText('user'),
        maxTokens: MAX_TOKENS,
        feature,
        route: '/api/memo/generate',
      });
      return { memo: text, provider: 'local', model };
    } catch (error) {
      if (error instanceof NoTextError) return null;
      throw error;
    }
  }

  return { writeWithProcessingModel, write };
}
