import type { Sharp } from 'sharp';
import { findPictureType, type PictureType } from '#shared/values/picture-type.js';
import { openPicture } from '../../system/images/picture-for-model.js';
import { DocxImageError } from './image-error.js';

export type LoadedExportImage = {
  buffer: Buffer;
  type: 'png' | 'jpg';
  /** In the pixels of a screen. */
  width: number;
  height: number;
  /** It has more pixels than that, as a drawing without pixels of its own. */
  isFiner?: boolean;
};

/** What a page can show, in its width and height between the margins at 300 dots an inch. */
const PAGE = { width: 1950, height: 2700 };
/** How a photo is made smaller where it would leave too little room for the others in its document. */
const PHOTO_FORMS = [
  { quality: 95, share: 1 },
  { quality: 80, share: 1 },
  { quality: 60, share: 1 },
  { quality: 60, share: 1 / 2 },
  { quality: 60, share: 1 / 4 },
];
const MAX_PHOTO_BYTES = 2 ** 20;

/**
 * Draws the image anew, so that nothing but its pixels gets into a document: no place where a photo was taken, and
 * nothing that hides behind its end. It takes little more than `maxBytes`.
 */
export async function sanitizeRaster(bytes: Buffer, maxBytes = MAX_PHOTO_BYTES): Promise<LoadedExportImage> {
  const type = findPictureType(bytes);
  if (!type) throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image bytes are of no supported type');
  const { data, info } = await encode(bytes, type, maxBytes).catch(() => {
    throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image decoder rejected the source');
  });
  const { width, height, format } = info;
  const image = { buffer: data, type: format === 'jpeg' ? 'jpg' : 'png', width, height } as const;
  if (type !== 'image/svg+xml') return image;
  const { default: sharp } = await import('sharp');
  const own = await sharp(bytes).metadata();
  return { ...image, width: own.width, height: own.height, isFiner: own.width < width };
}

async function encode(bytes: Buffer, type: PictureType, maxBytes: number) {
  const image = await openPicture(bytes, type, { failOn: 'error' });
  const { data, info } = await image
    // The note that a photo lies on its side goes with the rest of what it says about itself.
    .autoOrient()
    .resize({ ...PAGE, fit: 'inside', withoutEnlargement: true })
    .raw()
    .toBuffer({ resolveWithObject: true });
  const { width, height, channels } = info;
  const { default: sharp } = await import('sharp');
  const shown = sharp(data, { raw: { width, height, channels } });
  if (type !== 'image/jpeg') {
    const drawing = await shown.clone().png().toBuffer({ resolveWithObject: true });
    // Drawings hardly ever are larger: it is a photo in the clothes of one.
    if (drawing.data.length <= 2 * maxBytes) return drawing;
  }
  return encodePhoto(shown, width, maxBytes);
}

async function encodePhoto(shown: Sharp, width: number, maxBytes: number) {
  const write = ({ quality, share }: (typeof PHOTO_FORMS)[number]) =>
    shown
      .clone()
      // What can be seen through shows the paper.
      .flatten({ background: 'white' })
      .resize({ width: Math.ceil(width * share) })
      .jpeg({ quality })
      .toBuffer({ resolveWithObject: true });
  const [first, ...smaller] = PHOTO_FORMS;
  let photo = await write(first!);
  for (const form of smaller) if (photo.data.length > maxBytes) photo = await write(form);
  return photo;
}
