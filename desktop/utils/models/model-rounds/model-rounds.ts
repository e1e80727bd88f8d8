import type Anthropic from '@anthropic-ai/sdk';
import type { GoogleGenAI } from '@google/genai';
import type OpenAI from 'openai';
import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { findModelRules } from '#shared/models/find-model-rules.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { BROKEN_OFF } from '../chat/provider-failure.js';
import { playAnthropicRound } from './anthropic-round.js';
import { playChatCompletionsRound } from './chat-completions-round.js';
import { playGoogleRound } from './google-round.js';
import { createRefusalMemory } from './leave-out-refused.js';
import type { RoundAnswer, RoundRequest } from './model-round.js';
import { leaveRoomForThoughts } from './output-limit.js';
import { playWithFittingPictures, preparePictures } from './prepare-pictures.js';
import { playResponsesRound } from './responses-round.js';

/** Any server that speaks like OpenAI, such as one that runs a model on this machine. Not each asks for a key. */
export type CompatibleServer = { baseURL: string; apiKey?: string };

/**
 * One call of a model. For a turn with tools, each answer goes into the messages of the next round, with the results of
 * its calls. Rejects when the provider fails or the answer breaks off, and with the signal's reason when that was
 * aborted. There is no second try.
 */
export type PlayRound = (
  provider: CloudProvider | CompatibleServer,
  request: RoundRequest,
) => Promise<RoundAnswer>;

type RoundClients = {
  anthropic(provider: CloudProvider): Promise<Anthropic>;
  openai(provider: CloudProvider): Promise<OpenAI>;
  google(provider: CloudProvider): Promise<GoogleGenAI>;
  connectTo(server: CompatibleServer): Promise<OpenAI>;
};

/** What the libraries say of an answer without its end, or of something that is none. */
const NO_ANSWER =
  /^(stream|request) ended without |^Incomplete JSON segment|^Unexpected end of JSON| JSON at position \d| is not valid JSON$/;

/** Such texts are wanted at once and need no thoughts: a brief of a thread, or what a memory may say. */
const MAX_TOKENS_OF_SHORT_TEXT = 1000;

export function createPlayRound(clients: RoundClients): PlayRound {
  const playWithoutRefused = createRefusalMemory();

  return async (provider, given) => {
    const request = typeof provider === 'string' ? fitToModel(given) : given;
    const play = await connect(provider, request);
    try {
      return await playWithoutRefused(
        typeof provider === 'string' ? provider : provider.baseURL,
        await preparePictures(provider, request),
        (prepared) => playWithFittingPictures(prepared, play),
      );
    } catch (error) {
      // Each library has an error of its own for it.
      request.signal?.throwIfAborted();
      throw NO_ANSWER.test(errorMessage(error)) ? new Error(BROKEN_OFF, { cause: error }) : error;
    }
  };

  async function connect(provider: CloudProvider | CompatibleServer, { model, json }: RoundRequest) {
    if (typeof provider === 'object') {
      const client = await clients.connectTo(provider);
      return (request: RoundRequest) => playChatCompletionsRound(client, request);
    }
    const { dialect } = PROVIDERS[provider];
    if (dialect === 'anthropic') {
      const client = await clients.anthropic(provider);
      return (request: RoundRequest) => playAnthropicRound(client, request);
    }
    if (dialect === 'google') {
      const client = await clients.google(provider);
      return (request: RoundRequest) => playGoogleRound(client, request);
    }
    const client = await clients.openai(provider);
    const { chatCompletions } = findModelRules(model);
    const isServed = !chatCompletions || (chatCompletions === 'json-only' && json);
    const playOpenAIRound = isServed ? playChatCompletionsRound : playResponsesRound;
    return (request: RoundRequest) => playOpenAIRound(client, request);
  }
}

/** Over a tool or a word too many, some would refuse the whole request. Others would think until there is no room for an answer. */
function fitToModel(request: RoundRequest): RoundRequest {
  const { thinks, leastThought, toolsGoTo, maxOutput = Infinity } = findModelRules(request.model);
  const hasTools = !request.json && request.tools?.length;
  const isShortText = !hasTools && !request.thinking && request.maxTokens <= MAX_TOKENS_OF_SHORT_TEXT;
  const maxTokens = thinks === 'always' ? leaveRoomForThoughts(request.maxTokens) : request.maxTokens;
  return {
    ...request,
    model: (hasTools && toolsGoTo) || request.model,
    maxTokens: Math.min(maxTokens, maxOutput),
    leastThought: isShortText ? leastThought : undefined,
  };
}
