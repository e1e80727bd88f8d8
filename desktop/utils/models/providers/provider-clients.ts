import type Anthropic from '@anthropic-ai/sdk';
import type { GoogleGenAI } from '@google/genai';
import type OpenAI from 'openai';
import { type CloudProvider, MAKERS, PROVIDERS } from '#shared/models/catalog.js';
import { tellAsides } from '../model-rounds/conversation.js';
import type { RoundRequest } from '../model-rounds/model-round.js';
import { type CompatibleServer, createPlayRound, type PlayRound } from '../model-rounds/model-rounds.js';
import { playMasked } from '../redaction/mask-round.js';
import { createMaskedFetch } from '../redaction/masked-fetch.js';
import { createGenerateOnce, type GenerateOnce } from './generate-once.js';
import { listOfferedModels } from './offered-models.js';
import { createProviderFetch } from './provider-fetch.js';
import { hasApiKey, listStoredKeys, type ProviderKeySettings, readProviderKey } from './provider-keys.js';
import { scrubSecrets } from './scrub-secrets.js';
import type { Succession } from './succession.js';

type ProviderClientsOptions = {
  getSettings: () => ProviderKeySettings & { redactPII?: boolean };
  /** In place of the providers' own addresses. */
  baseUrls?: Partial<Record<CloudProvider, string>>;
  /** Stands around every call of a model. */
  noteCalls?: (play: PlayRound) => PlayRound;
  /** Without it, models are asked that their providers have ended. */
  succession?: Succession;
};

/**
 * The client libraries for each dialect, set up alike. Each call gives a client with the key that the settings hold now for the
 * provider, which is the dialect's own unless another is named, and raises when there is none. The clients never try again on
 * their own.
 */
export type ProviderClients = {
  anthropic(provider?: CloudProvider): Promise<Anthropic>;
  openai(provider?: CloudProvider): Promise<OpenAI>;
  google(provider?: CloudProvider): Promise<GoogleGenAI>;
  /** For what a provider offers and its library does not: the key, the address, and a `fetch` that keeps the key safe. */
  connect(provider: CloudProvider): { apiKey: string; baseURL: string; fetch: typeof fetch };
  hasKey(provider: CloudProvider): boolean;
  /** Takes every stored key out of a text. What a provider says of a failed call has been through it already. */
  scrubSecrets(text: string): string;
  playRound: PlayRound;
  generateOnce: GenerateOnce;
  /** Who answers for a model: itself, unless its provider has ended it. */
  findServing(model: string): string;
  /** For calls by the libraries themselves: asks that one, and where its provider has just ended it, its successor. */
  askServing<Answer>(
    provider: CloudProvider,
    model: string,
    ask: (model: string) => Promise<Answer>,
  ): Promise<Answer>;
};

/** A header takes nothing else, and the platform's own error for it would quote the whole key. */
const SENDABLE_KEY = /^[\x21-\x7e]+$/;

export function createProviderClients({
  getSettings,
  baseUrls = {},
  noteCalls = (play) => play,
  succession = {
    findServing: (model) => model,
    askServing: ({ model }, ask) => ask(model),
  },
}: ProviderClientsOptions): ProviderClients {
  const scrub = (text: string) => scrubSecrets(text, listStoredKeys(getSettings()));

  function connect(provider: CloudProvider) {
    const name = MAKERS[provider];
    const { baseUrl, baseUrlVariable } = PROVIDERS[provider];
    const apiKey = readProviderKey(provider, getSettings());
    if (!apiKey) throw new Error(`${name} API key not configured`);
    if (!SENDABLE_KEY.test(apiKey))
      throw new Error(`Invalid ${name} API key: it holds characters that no key has`);
    return {
      apiKey,
      baseURL: baseUrls[provider] || process.env[baseUrlVariable] || baseUrl,
      fetch: createProviderFetch((text) => scrubSecrets(scrub(text), [apiKey])),
    };
  }

  /** For all calls but rounds, whose masks are taken out of the answer again. */
  const connectMasked: typeof connect = (provider) => {
    const connection = connect(provider);
    const isMasked = getSettings().redactPII;
    return isMasked ? { ...connection, fetch: createMaskedFetch(connection.fetch) } : connection;
  };

  async function connectTo({ baseURL, apiKey = 'none' }: CompatibleServer) {
    const { OpenAI } = await import('openai');
    // The library does not go without a key, also where the server asks for none.
    const connection = { apiKey, baseURL, fetch: createProviderFetch(scrub) };
    return new OpenAI({ ...connection, organization: null, project: null, maxRetries: 0, logLevel: 'off' });
  }

  const libraries = createLibraries(connectMasked);
  const askServing: ProviderClients['askServing'] = (provider, model, ask) =>
    succession.askServing(
      { provider, model, listOffered: () => listOfferedModels(libraries, provider) },
      ask,
    );

  const playAsGiven = noteCalls(createPlayRound({ ...createLibraries(connect), connectTo }));
  // What the user runs on their own machine may know everything.
  const playNamed: PlayRound = (provider, given) => {
    const request = tellAsides(given);
    const isMasked = typeof provider === 'string' && getSettings().redactPII;
    const play = (shown: RoundRequest) => playAsGiven(provider, shown);
    return isMasked ? playMasked(request, play) : play(request);
  };
  const playRound: PlayRound = (provider, request) =>
    typeof provider === 'object'
      ? playNamed(provider, request)
      : askServing(provider, request.model, (model) => playNamed(provider, { ...request, model }));

  return {
    ...libraries,
    connect: connectMasked,
    hasKey: (provider) => hasApiKey(provider, getSettings()),
    scrubSecrets: scrub,
    playRound,
    generateOnce: createGenerateOnce(playRound),
    findServing: succession.findServing,
    askServing,
  };
}

/**
 * The libraries are heavy, so each is loaded by the first call that needs it. At their finer log levels they print whole
 * requests, which an environment variable could switch on.
 */
function createLibraries(
  connect: ProviderClients['connect'],
): Pick<ProviderClients, 'anthropic' | 'openai' | 'google'> {
  return {
    async anthropic(provider = 'anthropic') {
      const connection = connect(provider);
      const { Anthropic } = await import('@anthropic-ai/sdk');
      return new Anthropic({ ...connection, maxRetries: 0, logLevel: 'off' });
    },
    async openai(provider = 'openai') {
      const connection = connect(provider);
      const { OpenAI } = await import('openai');
      // The environment may name another program's organisation, which the stored key does not belong to.
      return new OpenAI({ ...connection, organization: null, project: null, maxRetries: 0, logLevel: 'off' });
    },
    async google(provider = 'google') {
      const { apiKey, baseURL, fetch } = connect(provider);
      const { GoogleGenAI } = await import('@google/genai');
      return new GoogleGenAI({ apiKey, vertexai: false, httpOptions: { baseUrl: baseURL, fetch } });
    },
  };
}
