import type OpenAI from 'openai';
import { PROVIDERS } from '#shared/models/catalog.js';
import { nameQuality, type PictureProvider } from '#shared/models/pictures.js';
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

type RequestImage = (
  clients: ProviderClients,
  provider: PictureProvider,
  request: ImageRequest,
) => Promise<ImageAnswer>;

/** `model` tells who has drawn it: the wanted one may have ended. */
export async function requestImage(
  clients: ProviderClients,
  provider: PictureProvider,
  wanted: ImageRequest,
): Promise<ImageAnswer & { model: string }> {
  const { account } = provider;
  const request = PROVIDERS[account].dialect === 'google' ? requestContent : requestFromImagesApi;
  return clients.askServing(account, wanted.model, async (model) => ({
    model,
    ...(await request(clients, provider, { ...wanted, model })),
  }));
}

/** Most providers have OpenAI's interface for pictures, and differ in what it takes. */
const requestFromImagesApi: RequestImage = async (clients, provider, request) => {
  const { sizes, qualities, requestFields } = provider;
  const { prompt, model, size, quality = '', signal } = request;
  const client = await clients.openai(provider.account);
  const wish = {
    ...{ model, prompt, n: 1, ...requestFields },
    ...(sizes && size && { size }),
    ...(qualities && { quality: nameQuality(provider, quality) || qualities[0] }),
  };
  // Sizes and qualities go as the caller has chosen them: the provider says what is wrong.
  const response = await client.images.generate(wish as OpenAI.ImageGenerateParamsNonStreaming, { signal });
  return { image: response.data?.[0]?.b64_json, response };
};

/** Google's models draw as they talk. */
const requestContent: RequestImage = async (clients, { account }, { prompt, model, signal }) => {
  const client = await clients.google(account);
  const response = await client.models.generateContent({
    model,
    contents: prompt,
    config: { responseModalities: ['IMAGE'], abortSignal: signal },
  });
  const parts = response.candidates?.[0]?.content?.parts;
  return { image: parts?.find(({ inlineData }) => inlineData)?.inlineData?.data, response };
};
