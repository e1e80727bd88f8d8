import { type ImageDimensions, readImageDimensions } from './image-header.js';

/** Decoding takes memory by the pixel, whatever the size of the file. */
export const MAX_IMAGE_INPUT_PIXELS = 40 * 1024 * 1024;

/** Callers tell the second error from others by its words "decoded-pixel limit". */
export function assertBoundedImageDimensions(
  image: Partial<ImageDimensions>,
  limit = MAX_IMAGE_INPUT_PIXELS,
): ImageDimensions {
  const width = Number(image.width || 0);
  const height = Number(image.height || 0);
  if (![width, height].every((side) => Number.isSafeInteger(side) && side >= 1)) {
    throw new Error('Image dimensions are invalid');
  }
  if (width * height > limit) throw new Error(`Image exceeds decoded-pixel limit (${limit})`);
  return { width, height };
}

/** Reads the size from the image's header, without decoding a pixel. */
export function getBoundedImageDimensions(bytes: unknown, limit = MAX_IMAGE_INPUT_PIXELS): ImageDimensions {
  if (!(bytes instanceof Uint8Array)) throw new Error('Image input must be a byte buffer');
  return assertBoundedImageDimensions(readImageDimensions(bytes), limit);
}
