import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import { CLOUD_PROVIDERS, type ModelProvider } from '../../../../src/shared/models/catalog.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import type { LocalGeneration } from '../local-models/local-generation-types.js';
import type { LocalInference } from '../local-models/local-inference-types.js';
import { isLocalModelId } from '../model-id/model-id.js';
import type { ProviderClients } from '../providers/provider-clients.js';
import type { UsageLog } from '../usage-log/usage-log.js';
import type { FunctionKey } from './background-functions.js';
import { effectiveFor, withUsableKey } from './resolve-model.js';

export type TextRequest = ModelChoice & {
  system?: string;
  prompt: string;
  maxTokens: number;
  /** Goes only to models that take one. */
  temperature?: number;
  /** The tag that the usage log counts the call under, from the function's `usageFeatures`. */
  feature: string;
  /** What the usage log names as the caller. */
  route: string;
  /** Ends a call to a provider, by `AbortSignal.timeout` after a while. A local model takes the time that it needs. */
  signal?: AbortSignal;
};

type ModelChoice =
  | {
      /** What the text is for: the user's settings for it choose the model. */
      functionKey: FunctionKey;
      /** Takes the place of the cloud model that they name; a local one is kept. */
      cloudModel?: string;
    }
  /** This very model, whatever the settings say. */
  | { model: string };

type WrittenText = {
  /** Trimmed, and never empty. */
  text: string;
  /** The text broke off at the output limit. */
  isTruncated: boolean;
  provider: ModelProvider;
  model: string;
};

/**
 * Has a model write one text: without a conversation, tools or memory, and without a second try. What is meant for a
 * model on this machine never goes to a provider; what goes to one is masked where the user wants that for chats.
 *
 * Rejects with a `NoTextError`, whose message is written for the user, when no text came of it; with the provider's own
 * error, which `describeProviderFailure` puts into words, when the call failed; and with the signal's reason when it was
 * cancelled.
 */
export type WriteText = (request: TextRequest) => Promise<WrittenText>;

export const NO_PROVIDER = 'No configured LLM provider — set an API key in Settings';

type NoTextReason = 'local-model' | 'no-provider' | 'refused' | 'empty' | 'timed-out';

export class NoTextError extends Error {
  constructor(
    readonly reason: NoTextReason,
    message: string,
  ) {
    super(message);
  }
}

/** Each is read anew at every call, since the server creates some of them later. */
type TextWriterServices = {
  debugLog: DebugLog;
  settingsManager: Pick<Settings, 'getSettings'>;
  providers: Pick<ProviderClients, 'generateOnce' | 'hasKey'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  localInference?: LocalInference;
  tryRoutedLocal?: LocalGeneration['tryRoutedLocal'];
};

export function createTextWriter(services: TextWriterServices): WriteText {
  return async (request) => {
    if (request.signal?.aborted) throw describeEnd(request.signal);
    const settings = services.settingsManager.getSettings();
    const model = chooseModel(request, settings);
    return isLocalModelId(model) ? askLocalModel(model, request, settings) : askProvider(model, request);
  };

  async function askLocalModel(
    model: string,
    request: TextRequest,
    settings: SettingsValues,
  ): Promise<WrittenText> {
    const { system, prompt, maxTokens, feature } = request;
    const { localInference, usageLog, debugLog } = services;
    const text = await services.tryRoutedLocal?.({
      routed: model,
      settings,
      localInference,
      systemPrompt: system,
      userMessage: prompt,
      maxTokens,
      usageLog,
      feature,
      debugLog,
      tag: feature,
    });
    if (text) return { text, isTruncated: false, provider: 'local', model };
    throw new NoTextError(
      'local-model',
      'The local model wrote nothing, and no cloud provider was asked instead. Load a model in Tools > Local Models, or switch Background Processing to Cloud on the Home screen.',
    );
  }

  async function askProvider(model: string, request: TextRequest): Promise<WrittenText> {
    const { system, prompt, maxTokens, temperature, feature, route, signal } = request;
    const { providers, usageLog } = services;
    if (!CLOUD_PROVIDERS.some(providers.hasKey)) {
      throw new NoTextError('no-provider', NO_PROVIDER);
    }
    const { text, isTruncated, isRefused, ...call } = await providers
      .generateOnce({
        model,
        system,
        prompt,
        maxTokens,
        temperature,
        signal,
      })
      .catch((error: unknown) => {
        throw signal?.aborted ? describeEnd(signal) : error;
      });
    // Before anything can fail: a refused or empty answer costs as well.
    void usageLog.recordUsage({ ...call, route, feature });
    if (isRefused) throw new NoTextError('refused', 'The model declined to write this text.');
    if (text) return { text, isTruncated, provider: call.provider, model };
    throw new NoTextError(
      'empty',
      isTruncated
        ? 'The model used up its output limit before it came to an answer.'
        : 'The model answered without a text.',
    );
  }
}

function chooseModel(request: TextRequest, settings: SettingsValues): string {
  if ('model' in request) return request.model;
  const assigned = effectiveFor(request.functionKey, settings);
  if (request.cloudModel && !isLocalModelId(assigned)) return request.cloudModel;
  return withUsableKey(assigned, settings);
}

/** The client libraries report every ended call alike. */
function describeEnd({ reason }: AbortSignal): unknown {
  const isTimeout = reason instanceof DOMException && reason.name === 'TimeoutError';
  return isTimeout ? new NoTextError('timed-out', 'Generation timed out') : reason;
}
