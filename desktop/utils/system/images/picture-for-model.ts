import { getBoundedImageDimensions } from './image-bounds.js';
import { openImage } from './open-image.js';

/** A provider refuses the whole conversation over an image that is of another type than named, or larger than this. */
const SHOWN_FORMATS: readonly unknown[] = ['png', 'jpeg', 'gif', 'webp'];
const MAX_SHOWN_BYTES = 3_500_000;
const MAX_SHOWN_SIDE = 8000;
/** Models see no more. */
const SHRUNK_SIDE = 1568;
/** More than any camera takes. Pictures are made smaller while they are read, so that most never lie in memory whole. */
const MAX_PIXELS = 256 * 1024 * 1024;

/** The picture as it is or, where no provider would take it, as a smaller JPEG. Throws for what is no picture. */
export async function preparePictureForModel(bytes: Buffer) {
  const { width, height } = getBoundedImageDimensions(bytes, MAX_PIXELS);
  const image = await openImage(bytes, { limitInputPixels: MAX_PIXELS });
  const { format } = await image.metadata();
  const isTaken =
    SHOWN_FORMATS.includes(format) &&
    bytes.length <= MAX_SHOWN_BYTES &&
    Math.max(width, height) <= MAX_SHOWN_SIDE;
  if (isTaken) return toBlock(`image/${format}`, bytes);
  const jpeg = await image
    .autoOrient()
    .resize({ width: SHRUNK_SIDE, height: SHRUNK_SIDE, fit: 'inside', withoutEnlargement: true })
    .jpeg()
    .toBuffer();
  return toBlock('image/jpeg', jpeg);
}

function toBlock(media_type: string, bytes: Buffer) {
  const source = { type: 'base64' as const, media_type, data: bytes.toString('base64') };
  return { type: 'image' as const, source };
}
