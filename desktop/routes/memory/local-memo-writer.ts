import type { SettingsValues } from '../../settings/settings.js';
import { joinText, readChatMessages } from '../../utils/chat/chat-messages.js';
import { asLocalModelId, LOCAL_ANY } from '../../utils/model-policy/resolve-model.js';
import type { Memo, MemoRequest } from './memo-generation.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

const MAX_TOKENS = 1000;

type LocalContext = Pick<MemoryRoutesContext, 'debugLog' | 'localInference' | 'tryRoutedLocal' | 'usageLog'>;

/** Has models on this machine write memos. Everything here answers null when none of them did. */
export function createLocalMemoWriter({ debugLog, localInference, tryRoutedLocal, usageLog }: LocalContext) {
  /** The model that the user picked for background work, else the one that is loaded. */
  async function writeWithProcessingModel(
    request: MemoRequest,
    settings: SettingsValues,
  ): Promise<Memo | null> {
    const filename = settings.localProcessingModel || settings.lumoraLocalBaseModel;
    if (!filename) return writeWithLoadedModel(request, settings);
    const memo = await write(asLocalModelId(filename), request, settings);
    return memo && { ...memo, model: filename };
  }

  async function writeWithLoadedModel(request: MemoRequest, settings: SettingsValues): Promise<Memo | null> {
    // An engine that cannot tell has no model to offer.
    const status = await localInference?.getStatus().catch(() => null);
    if (!status?.loaded) return null;
    const memo = await write(LOCAL_ANY, request, settings);
    return memo && { ...memo, model: String(status.modelName) };
  }

  async function write(
    routed: string,
    { messages, feature }: MemoRequest,
    settings: SettingsValues,
  ): Promise<Memo | null> {
    if (!localInference || !tryRoutedLocal) return null;
    const chatMessages = readChatMessages(messages);
    const firstText = (wanted: string) => joinText(chatMessages.find(({ role }) => role === wanted)?.content);
    const memo = await tryRoutedLocal({
      routed,
      settings,
      localInference,
      systemPrompt: firstText('system'),
      userMessage: firstText('user'),
      maxTokens: MAX_TOKENS,
      usageLog,
      feature,
      debugLog,
      tag: 'Memo',
    });
    return memo ? { memo, provider: 'local', model: routed } : null;
  }

  return { writeWithProcessingModel, writeWithLoadedModel, write };
}
