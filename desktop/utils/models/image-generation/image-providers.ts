import type OpenAI from 'openai';
import type { ImageProvider, ImageProviderInfo } from '#shared/chat/image-generation.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ProviderClients } from '../providers/provider-clients.js';

type ImageRequest = {
  prompt: string;
  model: string;
  size?: string;
  quality?: string;
  /** Nobody wants the image any more. */
  signal?: AbortSignal;
};

type ImageAnswer = {
  /** Base64; missing when the provider has sent none. */
  image?: string;
  /** The provider's whole answer, which tells what it cost. */
  response: unknown;
};

type ProviderEntry = {
  info: ImageProviderInfo;
  /** Whose key and usage log it is. */
  account: CloudProvider;
  keyName: string;
  /** Others that a request may name. */
  otherModels?: readonly string[];
  generate(clients: ProviderClients, request: ImageRequest): Promise<ImageAnswer>;
};

const ONE_SIZE = { sizes: ['1024x1024'], qualities: ['standard'] };

export const IMAGE_PROVIDERS: Record<ImageProvider, ProviderEntry> = {
  openai: {
    info: {
      id: 'openai',
      name: 'OpenAI (DALL-E 3)',
      model: 'dall-e-3',
      sizes: ['1024x1024', '1024x1792', '1792x1024'],
      qualities: ['standard', 'hd'],
    },
    account: 'openai',
    keyName: 'OpenAI',
    otherModels: ['gpt-image-2'],
    generate: askOpenAI,
  },
  gemini: {
    info: { id: 'gemini', name: 'Google Imagen 4', model: 'imagen-4.0-generate-001', ...ONE_SIZE },
    account: 'google',
    keyName: 'Google',
    generate: askGoogle,
  },
  grok: {
    info: { id: 'grok', name: 'Grok Imagine', model: 'grok-imagine-image', ...ONE_SIZE },
    account: 'xai',
    keyName: 'xAI',
    generate: askXai,
  },
};

async function askOpenAI(clients: ProviderClients, request: ImageRequest): Promise<ImageAnswer> {
  const { prompt, model, size, quality, signal } = request;
  const isDallE = model === 'dall-e-3';
  const client = await clients.openai();
  const response = await client.images.generate(
    {
      model,
      prompt,
      n: 1,
      // The newer models always answer so, and refuse the field.
      ...(isDallE && { response_format: 'b64_json' }),
      ...(size && { size: size as OpenAI.ImageGenerateParams['size'] }),
      // As the caller has chosen it: the provider says what is wrong with it.
      quality: (quality || (isDallE ? 'standard' : 'auto')) as OpenAI.ImageGenerateParams['quality'],
    },
    { signal },
  );
  return { image: response.data?.[0]?.b64_json, response };
}

async function askXai(
  clients: ProviderClients,
  { prompt, model, signal }: ImageRequest,
): Promise<ImageAnswer> {
  const client = await clients.openai('xai');
  const response = await client.images.generate(
    { model, prompt, n: 1, response_format: 'b64_json' },
    { signal },
  );
  return { image: response.data?.[0]?.b64_json, response };
}

async function askGoogle(
  clients: ProviderClients,
  { prompt, model, signal }: ImageRequest,
): Promise<ImageAnswer> {
  // The provider's library draws images only for its business platform, which knows no plain keys.
  const { apiKey, baseURL, fetch } = clients.connect('google');
  const answer = await fetch(`${baseURL}/v1beta/models/${model}:predict`, {
    method: 'POST',
    signal,
    headers: { 'content-type': 'application/json', 'x-goog-api-key': apiKey },
    body: JSON.stringify({ instances: [{ prompt }], parameters: { sampleCount: 1 } }),
  });
  const response = recordOf(await answer.json().catch(() => null));
  if (!answer.ok) {
    const message = textOf(recordOf(response.error).message) || `status ${answer.status}`;
    throw Object.assign(new Error(message), { status: answer.status });
  }
  const [prediction] = listOf(response.predictions);
  // What the provider's filter holds back comes as an entry without an image.
  const image = prediction === undefined ? undefined : textOf(recordOf(prediction).bytesBase64Encoded);
  return { image, response };
}
