import { storeTextImage } from '#lib/files/store-text-image.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import type { StoredImage } from '#lib/ui/rich-text/rich-text.js';
import { randomLetters } from '#shared/values/random-id.js';

/** Keeps an image of a draft. What goes wrong is told, and the image leaves the text. */
export function storeWritingImage(file: File, tellFailure: (message: string) => void): StoredImage {
  const image = storeTextImage(file, `writing-${Date.now()}-${randomLetters(4)}`);
  image.stored.catch((error) => tellFailure(explainFailure(error, { otherwise: 'Failed to upload image' })));
  return image;
}
