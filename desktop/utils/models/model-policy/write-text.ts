import { once } from 'node:events';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { CLOUD_PROVIDERS, MAKERS, type ModelProvider } from '#shared/models/catalog.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import type { LocalGeneration } from '../local-models/local-generation-types.js';
import type { LocalInference } from '../local-models/local-inference-types.js';
import { isLocalModelId, resolveModelProvider } from '../model-id/model-id.js';
import type { RoundRequest } from '../model-rounds/model-round.js';
import type { GeneratedHalf } from '../providers/generate-once.js';
import type { ProviderClients } from '../providers/provider-clients.js';
import { retryApiCall } from '../providers/retry-api-call.js';
import type { UsageLog } from '../usage-log/usage-log.js';
import type { FunctionKey } from './background-functions.js';
import { NoTextError, toNoTextError } from './no-text-error.js';
import { effectiveFor, withUsableKey } from './resolve-model.js';

export type TextRequest = ModelChoice &
  Pick<RoundRequest, 'json' | 'temperature' | 'thinking' | 'effort' | 'mayFallBack'> & {
    system?: string;
    prompt: string;
    maxTokens: number;
    /** The tag that the usage log counts the call under, from the function's `usageFeatures`. */
    feature: string;
    /** What the usage log names as the caller. */
    route: string;
    /** The project that the text is for. */
    projectId?: string;
    /** Somebody waits for the text: a provider that is overloaded is asked again, for up to 15 seconds. */
    isPatient?: boolean;
    /** After it, a call to a provider is given up. A local model takes the time that it needs. */
    timeoutMs?: number;
    /** Nobody wants the text any more. */
    signal?: AbortSignal;
    /** The whole text comes of it all the same. */
    onText?: TellWords;
  };

/** Gets the next words while a model writes them. The first begin the text anew, as a call may be made again. */
export type TellWords = (words: string, isFirst: boolean) => void;

type ModelChoice =
  | {
      /** What the text is for: the user's settings for it choose the model. */
      functionKey: FunctionKey;
      /** Takes the place of the cloud model that they name; a local one is kept. */
      cloudModel?: string;
    }
  /** This very model, whatever the settings say. */
  | { model: string };

export type WrittenText = {
  /** Trimmed, and never empty. */
  text: string;
  /** The text broke off at the output limit. JSON never does: half of it could pass for the whole. */
  isTruncated: boolean;
  provider: ModelProvider;
  /** Who has written it, also where its provider has ended the model that was asked. */
  model: string;
};

/**
 * Has a model write one text: without a conversation, tools or memory. What is meant for a model on this machine never
 * goes to a provider; what goes to one is masked where the user wants that for chats.
 *
 * Rejects with a `NoTextError` when no text came of it, and with the signal's reason when it was cancelled.
 */
export type WriteText = (request: TextRequest) => Promise<WrittenText>;

const NO_PROVIDER = 'No configured LLM provider — set an API key in Settings';

const ADD_KEY = 'Add one under Tools → API Providers, or choose another model.';

/** The providers' client libraries give up then too. */
const TIME_LIMIT_MS = 10 * 60_000;

/** Each is read anew at every call, since the server creates some of them later. */
type TextWriterServices = {
  debugLog: DebugLog;
  settingsManager: Pick<Settings, 'getSettings'>;
  providers: Pick<ProviderClients, 'generateOnce' | 'hasKey'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  localInference?: LocalInference;
  tryRoutedLocal?: LocalGeneration['tryRoutedLocal'];
  clock?: Clock;
};

export function createTextWriter(services: TextWriterServices): WriteText {
  return async (request) => {
    const { signal } = request;
    signal?.throwIfAborted();
    const settings = services.settingsManager.getSettings();
    const model = chooseModel(request, settings);
    const written = isLocalModelId(model)
      ? await orStopped(askLocalModel(model, request, settings), signal)
      : await askProvider(model, request);
    if (request.json && written.isTruncated) {
      throw new NoTextError('cut-off', 'The answer was too long and broke off');
    }
    return written;
  };

  async function askLocalModel(
    model: string,
    { system, prompt, json, maxTokens, feature, signal, onText }: TextRequest,
    settings: SettingsValues,
  ): Promise<WrittenText> {
    const { localInference, usageLog, debugLog } = services;
    const written = await services.tryRoutedLocal?.({
      routed: model,
      settings,
      localInference,
      systemPrompt: system,
      userMessage: prompt,
      schema: json?.schema,
      maxTokens,
      usageLog,
      feature,
      debugLog,
      tag: feature,
      signal,
      onText: beginText(onText),
    });
    if (written) return { ...written, provider: 'local', model };
    throw new NoTextError(
      'local-model',
      'The local model wrote nothing, and no cloud provider was asked instead. Load a model in Tools > Local Models, or switch Background Processing to Cloud on the Home screen.',
    );
  }

  async function askProvider(model: string, request: TextRequest): Promise<WrittenText> {
    const { feature, route, projectId, isPatient, timeoutMs = TIME_LIMIT_MS, ...call } = request;
    const { signal, onText, ...question } = call;
    const { providers, usageLog, debugLog, clock = systemClock } = services;
    const provider = resolveModelProvider(model);
    if (provider !== 'local' && !providers.hasKey(provider)) {
      const isSetUp = CLOUD_PROVIDERS.some(providers.hasKey);
      const maker = MAKERS[provider];
      throw new NoTextError('no-key', isSetUp ? `${maker} API key required. ${ADD_KEY}` : NO_PROVIDER);
    }
    const limit = AbortSignal.timeout(timeoutMs);
    const end = signal ? AbortSignal.any([signal, limit]) : limit;
    const account = { route, feature, projectId };
    const onHalfAnswer = (half: GeneratedHalf) => void usageLog.recordUsage({ ...half, ...account });
    const ask = () =>
      providers.generateOnce({
        ...question,
        model,
        account,
        signal: end,
        onText: beginText(onText),
        onHalfAnswer,
      });
    const asking = isPatient ? retryApiCall(ask, undefined, undefined, debugLog, clock) : ask();
    const { text, isTruncated, refusal, ...answer } = await asking.catch((error: unknown) => {
      // The client libraries report every ended call alike.
      signal?.throwIfAborted();
      throw limit.aborted ? new NoTextError('timed-out', 'Generation timed out') : toNoTextError(error);
    });
    // Before anything can fail: a refused or empty answer costs as well.
    void usageLog.recordUsage({ ...answer, ...account });
    if (refusal) throw new NoTextError('refused', `The model declined to write this text: ${refusal}`);
    if (text) {
      return { text, isTruncated, provider: answer.provider, model: findAnswerer(model, answer.model) };
    }
    throw isTruncated
      ? new NoTextError('cut-off', 'The model used up its output limit before it came to an answer.')
      : new NoTextError('empty', 'The model answered without a text.');
  }
}

/** What a model that writes one text calls. */
export function beginText(tell: TellWords | undefined): ((text: string) => void) | undefined {
  let isFirst = true;
  return (
    tell &&
    ((text) => {
      tell(text, isFirst);
      isFirst = false;
    })
  );
}

function chooseModel(request: TextRequest, settings: SettingsValues): string {
  if ('model' in request) return request.model;
  const assigned = effectiveFor(request.functionKey, settings);
  if (request.cloudModel && !isLocalModelId(assigned)) return request.cloudModel;
  return withUsableKey(assigned, settings);
}

/** For a model on this machine, which others may keep busy: who has left does not wait until it hears of that. */
export async function orStopped<Written>(writing: Promise<Written>, signal?: AbortSignal): Promise<Written> {
  if (!signal) return writing;
  const written = new AbortController();
  const stopped = once(signal, 'abort', { signal: written.signal }).then(() => {
    throw signal.reason;
  });
  try {
    return await Promise.race([writing, stopped]);
  } finally {
    written.abort();
  }
}
