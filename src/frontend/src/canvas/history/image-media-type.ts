import { findBase64PictureType } from '#shared/values/picture-type.js';
import { ownValue } from '#shared/values/unknown-values.js';

const MEDIA_TYPES: Record<string, string> = {
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  bmp: 'image/bmp',
};

/** The type of an image by its bytes. Its name counts where they tell nothing; most such files are photos. */
export function imageMediaType(base64: string, fileName: string): string {
  const named = ownValue(MEDIA_TYPES, fileName.split('.').at(-1)!.toLowerCase()) ?? 'image/jpeg';
  return findBase64PictureType(base64) ?? named;
}
