import type { SettingsValues } from '../../../settings/settings.js';
import { joinText } from '../chat/chat-messages.js';
import type { LocalInference } from '../local-models/local-inference-types.js';
import { NoTextError } from '../model-policy/no-text-error.js';
import { asLocalModelId, LOCAL_ANY } from '../model-policy/resolve-model.js';
import type { WriteText } from '../model-policy/write-text.js';
import type { Memo, MemoRequest } from './write-memo.js';

export type LocalMemoServices = {
  writeText: WriteText;
  localInference?: Pick<LocalInference, 'getStatus'>;
};

const MAX_TOKENS = 1000;

/** Has models on this machine write memos. Everything here answers null when none of them did. */
export function createLocalMemoWriter({ localInference, writeText }: LocalMemoServices) {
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

  async function ask(
    model: string,
    { messages, feature, signal, onText }: MemoRequest,
  ): Promise<Memo | null> {
    const firstText = (wanted: string) => joinText(messages.find(({ role }) => role === wanted)?.content);
    try {
      const { text, isTruncated } = await writeText({
        model,
        system: firstText('system'),
        prompt: firstText('user'),
        maxTokens: MAX_TOKENS,
        feature,
        route: '/api/memo/generate',
        signal,
        onText,
      });
      return { memo: text, truncated: isTruncated || undefined, provider: 'local', model };
    } catch (error) {
      if (error instanceof NoTextError) return null;
      throw error;
    }
  }

  return { writeWithProcessingModel, write };
}
