import type { Sharp, SharpOptions } from 'sharp';
import { MAX_IMAGE_INPUT_PIXELS } from './image-bounds.js';
import { readBmp } from './read-bmp.js';

/** Opens an image for the image library, also a bitmap, which that cannot read. The caller has checked its size. */
export async function openImage(
  file: Buffer,
  options?: Pick<SharpOptions, 'failOn' | 'limitInputPixels'>,
): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  if (file.toString('latin1', 0, 2) !== 'BM')
    return sharp(file, { limitInputPixels: MAX_IMAGE_INPUT_PIXELS, ...options });
  const { data, width, height } = readBmp(file);
  return sharp(data, { raw: { width, height, channels: 3 } });
}
