import type { Sharp, SharpOptions } from 'sharp';
import { createWorkQueue } from '#base/files/work-queue.js';
import { findPictureType, type PictureType } from '#shared/values/picture-type.js';
import { createHeicConverter } from './heic-converter.js';
import { getBoundedImageDimensions } from './image-bounds.js';
import { openImage } from './open-image.js';

/** A provider refuses the whole conversation over an image that is of another type than named, or larger than this. */
const MAX_SHOWN_BYTES = 3_500_000;
const MAX_SHOWN_SIDE = 8000;
/** What most providers take, as their libraries tell. */
const SHOWN_TYPES: readonly PictureType[] = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'];
/** What all take, also those on the user's own machine. */
export const COMMON_TYPES: readonly PictureType[] = ['image/png', 'image/jpeg'];
/** Models see no more. */
const SHRUNK_SIDE = 1568;
/** More than any camera takes. Pictures are made smaller while they are read, so that most never lie in memory whole. */
const MAX_PIXELS = 256 * 1024 * 1024;
/** Those of phones have to be read whole. */
const MAX_HEIC_PIXELS = 64 * 1024 * 1024;
/** A drawing has this many dots to an inch unless another number is asked for, and at most the other. */
const DRAWING_DENSITY = 72;
const MAX_DENSITY = 100_000;

/** One at a time: a small file can take a gigabyte when it is opened. */
const shrinking = createWorkQueue();

/**
 * The picture as it is or, where the provider would not take it or would see it lying on its side, as a smaller JPEG. Throws
 * for what is no picture, and for one with more dots than the caller wants to see opened.
 */
export async function preparePictureForModel(
  bytes: Buffer,
  takenTypes = SHOWN_TYPES,
  limitInputPixels = MAX_PIXELS,
) {
  const type = findPictureType(bytes);
  if (!type) throw new Error('Image format is not supported');
  const image = await openPicture(bytes, type, { limitInputPixels });
  // Those of a photo tell how it was held, which providers pass over.
  const { orientation = 1, width, height } = await image.metadata();
  const isTaken =
    takenTypes.includes(type) &&
    orientation === 1 &&
    bytes.length <= MAX_SHOWN_BYTES &&
    Math.max(width, height) <= MAX_SHOWN_SIDE;
  if (isTaken) return toBlock(type, bytes);
  const shrunk = image
    .autoOrient()
    .resize({ width: SHRUNK_SIDE, height: SHRUNK_SIDE, fit: 'inside', withoutEnlargement: true })
    // What can be seen through would turn black.
    .flatten({ background: 'white' })
    .jpeg();
  return toBlock('image/jpeg', await shrinking.run('pictures', () => shrunk.toBuffer()));
}

/** Opens any picture that the interface shows, large ones as well. */
export async function openPicture(
  bytes: Buffer,
  type: PictureType,
  {
    limitInputPixels = MAX_PIXELS,
    ...options
  }: Pick<SharpOptions, 'failOn'> & { limitInputPixels?: number } = {},
): Promise<Sharp> {
  if (type === 'image/heic') {
    return openImage(await createHeicConverter({ maxInputPixels: MAX_HEIC_PIXELS }).convert(bytes));
  }
  if (type === 'image/svg+xml') return openDrawing(bytes);
  // The library tells the size of the others before it reads them.
  const isRare = type === 'image/tiff' || type === 'image/avif';
  if (!isRare) getBoundedImageDimensions(bytes, limitInputPixels);
  return openImage(bytes, { limitInputPixels, ...options });
}

/** Small drawings could not be read, and have no dots that would grow coarse. */
async function openDrawing(bytes: Buffer) {
  const { default: sharp } = await import('sharp');
  const { width, height } = await sharp(bytes).metadata();
  const density = (DRAWING_DENSITY * SHRUNK_SIDE) / Math.max(width, height);
  return sharp(bytes, { density: Math.min(MAX_DENSITY, Math.max(1, density)) });
}

function toBlock(media_type: PictureType, bytes: Buffer) {
  const source = { type: 'base64' as const, media_type, data: bytes.toString('base64') };
  return { type: 'image' as const, source };
}
