import { getBoundedImageDimensions } from '../../system/images/image-bounds.js';
import { openImage } from '../../system/images/open-image.js';
import { DocxImageError } from './image-error.js';

export type RasterType = 'png' | 'jpg' | 'gif' | 'bmp' | 'webp';

export type LoadedExportImage = { buffer: Buffer; type: 'png' | 'jpg'; width: number; height: number };

const MAX_INPUT_PIXELS = 40_000_000;
const JPEG_QUALITY = 95;
/** Where a photo would leave too little room for the others in its document. */
const LOWER_QUALITIES = [80, 60];
const MAX_PHOTO_BYTES = 2 ** 20;
/** What a page can show, in its width and height between the margins at 300 dots an inch. */
const PAGE = { width: 1950, height: 2700 };
/** Drawings hardly ever are as large as this: it is a photo in the clothes of one. */
const MAX_DRAWING_BYTES = 2 * 2 ** 20;

const SIGNATURES: [RasterType, RegExp][] = [
  ['png', /^\x89PNG\r\n\x1a\n/],
  ['jpg', /^\xff\xd8\xff/],
  ['gif', /^GIF8[79]a/],
  ['bmp', /^BM/],
  ['webp', /^RIFF[\s\S]{4}WEBP/],
];

export function detectRasterType(bytes: Buffer): RasterType | null {
  const head = bytes.toString('latin1', 0, 12);
  return SIGNATURES.find(([, signature]) => signature.test(head))?.[0] ?? null;
}

/**
 * Draws the image anew, so that nothing but its pixels gets into a document: no place where a photo was taken, and
 * nothing that hides behind its end.
 */
export async function sanitizeRaster(
  bytes: Buffer,
  type: RasterType,
  maxBytes: number,
): Promise<LoadedExportImage> {
  const { data, info } = await encode(bytes, type === 'jpg').catch(() => {
    throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image decoder rejected the source');
  });
  if (data.length > maxBytes) {
    throw new DocxImageError('IMAGE_TOO_LARGE', 'Sanitized image exceeds the allowed size');
  }
  const { width, height, format } = info;
  return { buffer: data, type: format === 'jpeg' ? 'jpg' : 'png', width, height };
}

async function encode(bytes: Buffer, isPhoto: boolean) {
  getBoundedImageDimensions(bytes, MAX_INPUT_PIXELS);
  const image = await openImage(bytes, { failOn: 'error' });
  const { data, info } = await image
    // The note that a photo lies on its side goes with the rest of what it says about itself.
    .autoOrient()
    .resize({ ...PAGE, fit: 'inside', withoutEnlargement: true })
    .raw()
    .toBuffer({ resolveWithObject: true });
  const { width, height, channels } = info;
  const { default: sharp } = await import('sharp');
  const shown = sharp(data, { raw: { width, height, channels } });

  const drawing = isPhoto ? null : await shown.clone().png().toBuffer({ resolveWithObject: true });
  // Only drawings can be seen through.
  if (drawing && (channels % 2 === 0 || drawing.data.length <= MAX_DRAWING_BYTES)) return drawing;
  const encodePhoto = (quality: number) =>
    shown.clone().jpeg({ quality }).toBuffer({ resolveWithObject: true });
  let photo = await encodePhoto(JPEG_QUALITY);
  for (const quality of LOWER_QUALITIES) {
    if (photo.data.length > MAX_PHOTO_BYTES) photo = await encodePhoto(quality);
  }
  return photo;
}
