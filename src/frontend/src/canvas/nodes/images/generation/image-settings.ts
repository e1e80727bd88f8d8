import { nameQuality, PICTURE_PROVIDERS, type PictureProvider } from '#shared/models/pictures.js';
import { findServingModel } from '#shared/models/serving-model.js';
import { ownValue } from '#shared/values/unknown-values.js';

export type ImageChoices = Partial<Record<'provider' | 'model' | 'size' | 'quality', string>>;

export type ImageSettings = {
  provider: PictureProvider;
  /** Missing where the provider has only one. */
  model?: string;
  size: string;
  quality: string;
};

const [USUAL_PROVIDER] = Object.values(PICTURE_PROVIDERS);

export function findImageProvider(id = ''): PictureProvider {
  return ownValue(PICTURE_PROVIDERS, id) ?? USUAL_PROVIDER!;
}

/** Settings that go together: what the provider does not know becomes its default. */
export function fitImageSettings(wanted: ImageChoices): ImageSettings {
  const provider = findImageProvider(wanted.provider);
  const { sizes, qualities } = provider;
  const models = listImageModels(provider);
  const model = findServingModel(wanted.model ?? '', today());
  const quality = nameQuality(provider, wanted.quality ?? '');
  return {
    provider,
    ...(models.length > 1 && { model: models.includes(model) ? model : models[0] }),
    // More sizes are drawn than are offered, and an agent may have asked for one of them.
    size: (sizes && wanted.size) || '1024x1024',
    quality: !qualities || qualities.includes(quality) ? quality : qualities[0],
  };
}

/** Those that have not ended. */
export function listImageModels({ models }: PictureProvider): string[] {
  return Object.keys(models).filter((id) => findServingModel(id, today()) === id);
}

function today(): string {
  return new Date().toISOString().slice(0, 10);
}
