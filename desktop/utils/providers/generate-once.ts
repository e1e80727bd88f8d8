/*
 * Sends one prompt to the cloud provider that the model's id belongs to and brings the reply into
 * one shape. `createGenerateOnce` resolves the provider, asks only that provider's client getter
 * for a client and passes both to the matching ask function. That function builds the provider's
 * own request, lets `outputLimit` set the token limit and reduces the reply to trimmed text plus
 * usage. Errors from a client getter or a call are not caught here, so they reject the returned
 * promise.
 */
import type Anthropic from '@anthropic-ai/sdk';
import type { GoogleGenAI } from '@google/genai';
import type OpenAI from 'openai';
import type { CloudProvider } from '../../../src/shared/models/catalog.js';
import type { TokenCounts } from '../../../src/shared/models/usage.js';
import {
  isAlwaysThinkingModel,
  needsExplicitThinkingDisabled,
  resolveAnthropicCall,
} from '../chat/anthropic-helpers.js';
import { createOpenAIAdapter } from '../chat/openai-adapter.js';
import { isReasoningModel, isResponsesApiModel } from '../chat/openai-helpers.js';
import type { OpenAICompletion } from '../chat/openai-messages.js';
import { resolveModelProvider } from '../model-id/model-id.js';
import { extractUsage } from '../usage-log/log-api-usage.js';

type GenerateOnceRequest = {
  /** A cloud model's id. It decides which provider is called. */
  model: string;
  system?: string;
  prompt: string;
  /**
   * `DEFAULT_MAX_TOKENS` when left out. Models that think may be given more than this, see
   * `outputLimit`.
   */
  maxTokens?: number;
  /** Goes only to models that take one. */
  temperature?: number;
  /**
   * Reaches the provider's call only; obtaining the client beforehand does not look at it.
   */
  signal?: AbortSignal;
};

type GeneratedText = {
  /** Trimmed; empty when the model declined or had nothing to say. */
  text: string;
  provider: CloudProvider;
  /** The id that was sent, under which the usage is recorded. */
  model: string;
  /**
   * Only the Anthropic branch can report something other than `standard`.
   */
  contextVariant: '1m' | 'standard';
  usage: TokenCounts | null;
};

/** One text from any cloud model: no conversation, no tools, no second try. */
export type GenerateOnce = (request: GenerateOnceRequest) => Promise<GeneratedText>;

/**
 * The names `openai` and `xai` must equal the provider names, because `createGenerateOnce` looks
 * these two getters up by provider.
 */
type Clients = {
  anthropic(): Promise<Anthropic>;
  openai(): Promise<OpenAI>;
  xai(): Promise<OpenAI>;
  google(): Promise<GoogleGenAI>;
};

const DEFAULT_MAX_TOKENS = 4096;

/** Where thinking uses up part of the output limit, a small limit would leave no room for the answer. */
const MIN_TOKENS_WITH_THINKING = 16_000;

/**
 * Tested against the start of the id: `gemini-2.5-pro` and `gemini-3-pro` match,
 * `gemini-2.0-flash` does not.
 */
const GEMINI_THINKING_MODEL_RE = /^gemini-(2\.5|[3-9])/;

const callOpenAIAdapted = createOpenAIAdapter();

export function createGenerateOnce(clients: Clients): GenerateOnce {
  return async (request) => {
    const provider = resolveModelProvider(request.model);
    // Refused before any client is asked for, so a prompt for a local model does not reach a
    // provider.
    if (provider === 'local') throw new Error(`${request.model} is a local model`);
    if (provider === 'anthropic') return askAnthropic(await clients.anthropic(), request);
    if (provider === 'google') return askGoogle(await clients.google(), request);
    // With the other cases gone, `provider` can only be `openai` or `xai`, which also narrows the
    // type enough for the lookup.
    return askOpenAI(provider, await clients[provider](), request);
  };
}

/**
 * The request's `temperature` is not passed on for any model here.
 */
async function askAnthropic(client: Anthropic, request: GenerateOnceRequest): Promise<GeneratedText> {
  const { system, prompt, maxTokens, signal } = request;
  // `apiModel` is the id for the request and the result; it need not equal `request.model`.
  const { apiModel, requestOptions, contextVariant } = resolveAnthropicCall(request.model);
  // Streamed, because the library refuses to wait for a long answer in one piece.
  const message = await client.messages
    .stream(
      {
        model: apiModel,
        max_tokens: outputLimit(isAlwaysThinkingModel(apiModel), maxTokens),
        messages: [{ role: 'user', content: prompt }],
        ...(system && { system }),
        ...(needsExplicitThinkingDisabled(apiModel) && { thinking: { type: 'disabled' } }),
      },
      { ...requestOptions, signal },
    )
    .finalMessage();

  // Other blocks, such as thinking, count as empty text, and the text blocks are joined without a
  // separator.
  const text = message.content.map((block) => (block.type === 'text' ? block.text : '')).join('');
  return {
    text: text.trim(),
    provider: 'anthropic',
    model: apiModel,
    contextVariant,
    usage: extractUsage('anthropic', message),
  };
}

async function askOpenAI(
  provider: 'openai' | 'xai',
  client: OpenAI,
  request: GenerateOnceRequest,
): Promise<GeneratedText> {
  const { model, system, prompt, maxTokens, temperature, signal } = request;
  // Decides two things: the raised token limit and, for chat completions, leaving out the
  // temperature.
  const isReasoning = isReasoningModel(model);
  const call = {
    model,
    messages: [
      ...(system ? [{ role: 'system' as const, content: system }] : []),
      { role: 'user' as const, content: prompt },
    ],
    max_completion_tokens: outputLimit(isReasoning, maxTokens),
  };
  // Both paths yield the chat completion shape, so the code below reads them alike. The Responses
  // path gets no temperature.
  const completion: OpenAICompletion = isResponsesApiModel(model)
    ? await callOpenAIAdapted(client, call, { signal })
    : await client.chat.completions.create({ ...call, ...(!isReasoning && { temperature }) }, { signal });
  return {
    text: completion.choices[0]?.message.content?.trim() ?? '',
    provider,
    model,
    contextVariant: 'standard',
    usage: extractUsage(provider, completion),
  };
}

async function askGoogle(client: GoogleGenAI, request: GenerateOnceRequest): Promise<GeneratedText> {
  const { model, system, prompt, maxTokens, temperature, signal } = request;
  const response = await client.models.generateContent({
    model,
    contents: [{ role: 'user', parts: [{ text: prompt }] }],
    config: {
      maxOutputTokens: outputLimit(GEMINI_THINKING_MODEL_RE.test(model), maxTokens),
      temperature,
      abortSignal: signal,
      ...(system && { systemInstruction: { parts: [{ text: system }] } }),
    },
  });
  // A reply without candidates or content ends as an empty text, not as an error.
  const parts = response.candidates?.[0]?.content?.parts ?? [];
  return {
    text: parts
      .map(({ text, thought }) => (thought ? '' : (text ?? '')))
      .join('')
      .trim(),
    provider: 'google',
    model,
    contextVariant: 'standard',
    usage: extractUsage('google', response),
  };
}

/**
 * A limit of 2048 becomes 16000 where thinking shares it and stays 2048 elsewhere; 20000 stays as
 * it is in both cases.
 */
function outputLimit(sharesItWithThinking: boolean, maxTokens = DEFAULT_MAX_TOKENS): number {
  return sharesItWithThinking ? Math.max(maxTokens, MIN_TOKENS_WITH_THINKING) : maxTokens;
}
