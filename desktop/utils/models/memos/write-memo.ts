import { CHAT_PATHS, CLOUD_PROVIDERS, type ModelProvider } from '#shared/models/catalog.js';
import type { MemoryPipeline } from '../../../server/service-modules.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import { askProvider } from '../chat/ask-provider.js';
import {
  type ChatMessage,
  joinSystemTexts,
  joinText,
  readChatMessages,
  withoutSystemMessages,
} from '../chat/chat-messages.js';
import { localModelFilename, resolveModelProvider } from '../model-id/model-id.js';
import { NoTextError } from '../model-policy/no-text-error.js';
import { LOCAL_ANY, resolveFor, withUsableKey } from '../model-policy/resolve-model.js';
import type { TellWords, WriteText } from '../model-policy/write-text.js';
import { MAX_ANSWER_TOKENS } from '../model-rounds/output-limit.js';
import type { ProviderClients } from '../providers/provider-clients.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { createLocalMemoWriter, type LocalMemoServices } from './local-memo-writer.js';

export type MemoRequest = {
  messages: ChatMessage[];
  /** The tag that the usage log counts the call under. */
  feature: string;
  /** The model family, or the assistant, in whose voice the text is wanted; without it, that of background work. */
  targetGenus?: string | null;
  /** Of what is remembered, the keystones are left out. */
  skipKeystones?: boolean;
  /** Nothing remembered is to sway the text. */
  skipMemoryBundle?: boolean;
  currentGraphId?: string | null;
  currentProjectId?: string | null;
  signal?: AbortSignal;
  onText?: TellWords;
};

export type Memo = {
  memo: string;
  /** The end is missing. */
  truncated?: true;
  provider: ModelProvider;
  model: string;
};

/**
 * Has a model write one text out of what is known: with what is remembered of the user, and in the voice that is wanted.
 * Rejects as `writeText` does when there is none.
 */
export type WriteMemo = (request: MemoRequest) => Promise<Memo>;

type MemoServices = LocalMemoServices & {
  settingsManager: Pick<Settings, 'getSettings'>;
  writeText: WriteText;
  providers: Pick<ProviderClients, 'findServing'>;
  tellMemories: MemoryPipeline['tellMemories'];
};

const NO_LOCAL_WRITER =
  'Only a model on this computer may write this, and none could. Load one in Tools > Local Models.';

export function createMemoWriter(services: MemoServices): WriteMemo {
  const local = createLocalMemoWriter(services);

  return async function writeMemo(request) {
    const settings = services.settingsManager.getSettings();
    const { targetGenus } = request;
    const isLocalWanted = settings.useLocalProcessing || targetGenus === 'local';
    const localMemo = isLocalWanted && (await local.writeWithProcessingModel(request, settings));
    if (localMemo) return localMemo;

    const options = { genus: readGenus(targetGenus, settings) };
    const chosen = withUsableKey(resolveFor('memoGeneration', settings, options), settings);
    // It is told its own name.
    const model = services.providers.findServing(chosen);
    const provider = resolveModelProvider(model);
    // What is meant for this machine, such as what was said to a model on it, must not go to a provider instead.
    if (provider === 'local') {
      const memo = await local.write(model, request);
      if (!memo) throw new NoTextError('local-model', describeLocalFailure(model));
      return memo;
    }
    if (targetGenus === 'local') throw new NoTextError('local-model', NO_LOCAL_WRITER);
    const written = await askProvider(services, {
      model,
      ...(await composeQuestion(CHAT_PATHS[provider], model, request)),
      maxTokens: MAX_ANSWER_TOKENS,
      feature: request.feature,
      projectId: request.currentProjectId ?? undefined,
      signal: request.signal,
      onText: request.onText,
    });
    return {
      memo: written.text,
      truncated: written.isTruncated || undefined,
      provider,
      model: written.model,
    };
  };

  /** What the provider's chat would be told, but for what only a conversation needs. */
  async function composeQuestion(path: string, model: string, { signal, onText, ...request }: MemoRequest) {
    const call = { path, body: { ...request, model } };
    if (!request.skipMemoryBundle) await services.tellMemories(call);
    const messages = readChatMessages(call.body.messages);
    return {
      system: joinSystemTexts(messages),
      prompt: withoutSystemMessages(messages)
        .map(({ content }) => joinText(content))
        .join('\n\n'),
    };
  }
}

/** Undefined for a voice that nobody can give, such as that of a provider without a key. */
function readGenus(genus: string | null | undefined, settings: SettingsValues): string | undefined {
  if (genus === 'lumora') return genus;
  return CLOUD_PROVIDERS.find((provider) => provider === genus && hasApiKey(provider, settings));
}

function describeLocalFailure(model: string): string {
  return model === LOCAL_ANY
    ? 'Background Processing is set to Local, but no local model is loaded that could generate. Load one in Tools > Local Models, or set a cloud model.'
    : `Local model "${localModelFilename(model)}" is set as the processing/Lumora model but could not generate (not downloaded, or failed to load). Load it in Tools > Local Models, or set a cloud model.`;
}
