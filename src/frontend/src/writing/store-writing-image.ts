import { explainFailure } from '#lib/explain-failure.js';
import { storeTextImage } from '#lib/store-text-image.js';
import type { StoredImage } from '#lib/ui/rich-text/rich-text.js';
import { randomBase36 } from '#shared/writing-piece.js';

/** Keeps an image of a draft. What goes wrong is told, and the image leaves the text. */
export function storeWritingImage(file: File, tellFailure: (message: string) => void): StoredImage {
  const image = storeTextImage(file, `writing-${Date.now()}-${randomBase36(4)}`);
  image.stored.catch((error) => tellFailure(explainFailure(error, { otherwise: 'Failed to upload image' })));
  return image;
}
