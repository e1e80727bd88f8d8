import { getBoundedImageDimensions } from '../../system/images/image-bounds.js';
import { openImage } from '../../system/images/open-image.js';
import { DocxImageError } from './image-error.js';

export type RasterType = 'png' | 'jpg' | 'gif' | 'bmp' | 'webp';

export type LoadedExportImage = { buffer: Buffer; type: 'png' | 'jpg'; width: number; height: number };

const MAX_INPUT_PIXELS = 40_000_000;
const JPEG_QUALITY = 95;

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
  return { buffer: data, type: type === 'jpg' ? 'jpg' : 'png', width: info.width, height: info.height };
}

async function encode(bytes: Buffer, isPhoto: boolean) {
  getBoundedImageDimensions(bytes, MAX_INPUT_PIXELS);
  const image = await openImage(bytes, { failOn: 'error' });
  // The note that a photo lies on its side goes with the rest of what it says about itself.
  const upright = image.autoOrient();
  const encoded = isPhoto ? upright.jpeg({ quality: JPEG_QUALITY }) : upright.png();
  return encoded.toBuffer({ resolveWithObject: true });
}
