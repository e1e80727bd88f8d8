import type { ImageProvider } from '#shared/chat/image-generation.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';

/** The first of each list is the default. */
export const IMAGE_SIZES_BY_PROVIDER: Readonly<Record<ImageProvider, readonly [string, ...string[]]>> = {
  openai: ['1024x1024', '1792x1024', '1024x1792'],
  gemini: ['1024x1024'],
  grok: ['1024x1024'],
};

/** Only OpenAI lets the user choose. */
export const IMAGE_QUALITIES_BY_MODEL = {
  'dall-e-3': ['standard', 'hd'],
  'gpt-image-2': ['auto', 'low', 'medium', 'high'],
} as const satisfies Record<string, readonly string[]>;

export type OpenAiImageModel = keyof typeof IMAGE_QUALITIES_BY_MODEL;

export type ImageSettings = {
  provider: ImageProvider;
  model: OpenAiImageModel;
  size: string;
  quality: string;
};

export function isOpenAiImageModel(model: unknown): model is OpenAiImageModel {
  return ownValue(IMAGE_QUALITIES_BY_MODEL, textOf(model)) !== undefined;
}

/** Settings that go together: a size or quality that the model does not know becomes its default. */
export function fitImageSettings(
  wanted: Record<'provider' | 'size' | 'quality', unknown>,
  model: OpenAiImageModel,
): ImageSettings {
  const given = textOf(wanted.provider);
  const provider = Object.hasOwn(IMAGE_SIZES_BY_PROVIDER, given) ? (given as ImageProvider) : 'openai';
  const [usualSize] = IMAGE_SIZES_BY_PROVIDER[provider];
  const qualities: readonly string[] = IMAGE_QUALITIES_BY_MODEL[model];
  const quality = textOf(wanted.quality);
  return {
    provider,
    model,
    // OpenAI knows more sizes than are offered, and an agent may have asked for one of them.
    size: (provider === 'openai' && textOf(wanted.size)) || usualSize,
    quality: qualities.includes(quality) ? quality : qualities[0]!,
  };
}
