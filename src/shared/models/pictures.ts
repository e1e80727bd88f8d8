import { ownValue } from '../values/unknown-values.js';
import { CLOUD_PROVIDERS, type CloudProvider, PROVIDERS, type Provider } from './catalog.js';
import type { PictureFacts } from './providers/picture-facts.js';

export type PictureProvider = PictureFacts & {
  /** Whose key it takes. */
  account: CloudProvider;
};

/** Who draws, by the names that stand in requests and nodes. The first draws unless another is asked. */
export const PICTURE_PROVIDERS: Readonly<Record<string, PictureProvider>> = Object.fromEntries(
  CLOUD_PROVIDERS.flatMap((account) => {
    const { pictures }: Provider = PROVIDERS[account];
    return pictures ? [[pictures.id, { ...pictures, account }]] : [];
  }),
);

/** What a quality is called today, which may have been chosen for a model that has ended. */
export function nameQuality({ formerQualities = {} }: PictureFacts, quality: string): string {
  return ownValue(formerQualities, quality) ?? quality;
}
