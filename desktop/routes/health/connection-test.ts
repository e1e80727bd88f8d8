import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { findModelRules } from '#shared/models/find-model-rules.js';
import type { ConnectionTestAnswer } from '#shared/models/provider-health.js';
import type { Dialect } from '#shared/models/providers/provider.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { resolveAnthropicCall } from '../../utils/models/chat/anthropic-helpers.js';
import { describeProviderFailure } from '../../utils/models/chat/provider-failure.js';
import { readChosenModel } from '../../utils/models/model-policy/provider-settings.js';
import type { ProviderClients } from '../../utils/models/providers/provider-clients.js';
import { PROVIDER_INFO } from '../../utils/models/providers/provider-info.js';
import { logApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { HealthRoutesContext } from './health-routes-context.js';

/** The provider did answer: only the limit of one token stopped it. */
const STOPPED_BY_LIMIT = /max_tokens|output.{0,99}limit.{0,99}reached|could not finish/i;

/** The first pattern that matches decides. */
const FAILURE_TEXTS: readonly [pattern: RegExp, describe: (model: string) => string][] = [
  [
    /invalid.{0,99}key|key not valid|incorrect.{0,99}key|authentication|unauthorized|401/i,
    () => 'Invalid API key. Check that your key is correct and active.',
  ],
  [/rate.?limit|429/i, () => "Rate limited. Wait a moment or check your plan's usage limits."],
  [
    /quota|billing|402|insufficient/i,
    () => 'Billing issue. Check your account has an active payment method and sufficient credits.',
  ],
  [
    /model.{0,99}not.{0,99}found|does not exist|404/i,
    (model) => `Model "${model}" not available on your account. Try a different model.`,
  ],
  [
    // The client libraries have texts of their own for a provider that cannot be reached.
    /timeout|timed out|ETIMEDOUT|ECONNREFUSED|connection error|connection to .{0,99} failed|fetch failed/i,
    () => 'Connection timed out. Check your internet connection.',
  ],
];

/** One token comes within seconds. A library would wait ten minutes for it, or for ever. */
const ANSWER_LIMIT_MS = 60_000;

type TestCall = {
  /** The id that was sent. */
  sentModel: string;
  response: unknown;
  /** The model that the answer names. */
  detail?: string;
};

/** One request for a single token, with the stored key and model. */
export function createConnectionTestRoute({
  settingsManager,
  debugLog,
  usageLog,
  clock = systemClock,
  providers,
}: HealthRoutesContext) {
  async function testConnection(provider: CloudProvider): Promise<ConnectionTestAnswer> {
    if (!providers.hasKey(provider)) return { ok: false, error: 'No API key configured' };
    const settings = settingsManager.getSettings();
    const { dialect } = PROVIDERS[provider];
    const model = providers.findServing(readChosenModel(provider, settings, 'test'));
    let startedMs = clock.now();
    const limit = new AbortController();
    const cancelLimit = clock.after(ANSWER_LIMIT_MS, () => limit.abort());
    try {
      // The first call loads the provider's library, which says nothing about the connection.
      await providers[dialect](provider);
      startedMs = clock.now();
      const { signal } = limit;
      const { sentModel, response, detail } = await providers.askServing(provider, model, (serving) =>
        CALLS[dialect](providers, { provider, model: serving, signal }),
      );
      const latencyMs = clock.now() - startedMs;
      await logApiUsage(usageLog, debugLog, {
        provider,
        model: findAnswerer(sentModel, detail),
        response,
        route: '/api/health/test',
        feature: 'health-check',
      });
      return { ok: true, latencyMs, model: findAnswerer(model, sentModel), detail };
    } catch (error) {
      const latencyMs = clock.now() - startedMs;
      const rawError = limit.signal.aborted
        ? 'Request timed out.'
        : providers.scrubSecrets(errorMessage(error));
      if (STOPPED_BY_LIMIT.test(rawError)) return { ok: true, latencyMs, model, detail: 'Connected' };
      debugLog('connection test failed');
      // OpenAI answers 429 to an account without credit as well, where no waiting helps.
      const isUnpaid = error instanceof Error && 'code' in error && error.code === 'insufficient_quota';
      const describe = FAILURE_TEXTS.find(([pattern]) => pattern.test(isUnpaid ? 'billing' : rawError))?.[1];
      const reason = describe?.(model) ?? providers.scrubSecrets(describeProviderFailure(error));
      return { ok: false, latencyMs, model, error: reason, rawError };
    } finally {
      cancelLimit();
    }
  }

  return Router().post('/health/test/:provider', async (req, res) => {
    const { provider } = req.params;
    if (!isCloudProvider(provider)) throw new Refusal(400, `Unknown provider: ${provider}`, { ok: false });
    res.json(await testConnection(provider));
  });
}

type TestRequest = { provider: CloudProvider; model: string; signal: AbortSignal };
type Caller = (clients: ProviderClients, request: TestRequest) => Promise<TestCall>;

const CALLS: Record<Dialect, Caller> = {
  async openai(clients, { provider, model, signal }) {
    const client = await clients.openai(provider);
    const response =
      findModelRules(model).chatCompletions === 'never'
        ? // Fewer tokens are refused there.
          await client.responses.create(
            { model, max_output_tokens: 16, input: 'Hi', store: false },
            { signal },
          )
        : await client.chat.completions.create(
            { model, max_completion_tokens: 1, messages: [{ role: 'user', content: 'Hi' }] },
            { signal },
          );
    return { sentModel: model, response, detail: response.model };
  },

  async anthropic(clients, { provider, model, signal }) {
    const { apiModel, requestOptions } = resolveAnthropicCall(model);
    const client = await clients.anthropic(provider);
    const response = await client.messages.create(
      { model: apiModel, max_tokens: 1, messages: [{ role: 'user', content: 'Hi' }] },
      { ...requestOptions, signal },
    );
    return { sentModel: apiModel, response, detail: response.model };
  },

  async google(clients, { provider, model, signal }) {
    const client = await clients.google(provider);
    const response = await client.models.generateContent({
      model,
      contents: [{ role: 'user', parts: [{ text: 'Hi' }] }],
      config: { maxOutputTokens: 1, abortSignal: signal },
    });
    return { sentModel: model, response };
  },
};

function isCloudProvider(value: string): value is CloudProvider {
  return Object.hasOwn(PROVIDER_INFO, value);
}
