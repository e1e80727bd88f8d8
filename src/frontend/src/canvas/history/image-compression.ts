import { errorMessage } from '#shared/values/unknown-values.js';

type CompressedImage = {
  base64: string;
  mimeType: string;
  /** Sizes are estimated, in bytes. */
  originalSize: number;
  compressedSize: number;
  compressionRatio: number;
};

const LONGEST_SIDE = 1024;
const JPEG_QUALITY = 0.92;
/** Over a larger image, such as many photos are, providers refuse the whole conversation. */
const MAX_TAKEN_BYTES = 3_500_000;
const MAX_TAKEN_SIDE = 8000;
/** For images too large to be taken whole, the first that makes them small enough. */
const READABLE_SIDES = [4096, 2048, LONGEST_SIDE];

/** Makes an image small enough for the providers. Never fails: what cannot be compressed goes out as it is. */
export async function compressImageIfNeeded(base64: string, mimeType: string): Promise<CompressedImage> {
  try {
    if (isCompressibleImage(mimeType) || !(await isTakenWhole(base64, mimeType))) {
      const image = await reencodeAsJpeg(base64, mimeType);
      const { originalSize, compressedSize, compressionRatio } = image;
      console.log(
        `[ImageCompression] ✅ Compression complete: ${originalSize} → ${compressedSize} bytes (${(compressionRatio * 100).toFixed(1)}%)`,
      );
      return image;
    }
  } catch (error) {
    console.error('[ImageCompression] Error during compression:', errorMessage(error));
  }
  const size = estimateSize(base64);
  return { base64, mimeType, originalSize: size, compressedSize: size, compressionRatio: 1 };
}

/** For one look at the image alone: as large as providers take it, so that the text in a screenshot can be read. */
export async function keepImageReadable(
  base64: string,
  mimeType: string,
): Promise<Pick<CompressedImage, 'base64' | 'mimeType'>> {
  const original = { base64, mimeType };
  try {
    const isTakenType = mimeType === 'image/png' || !isCompressibleImage(mimeType);
    if (isTakenType && (await isTakenWhole(base64, mimeType))) return original;

    let image = original;
    for (const side of READABLE_SIDES) {
      image = await reencodeAsJpeg(base64, mimeType, side);
      if (estimateSize(image.base64) <= MAX_TAKEN_BYTES) break;
    }
    return image;
  } catch (error) {
    console.error('[ImageCompression] Error during compression:', errorMessage(error));
    return original;
  }
}

async function isTakenWhole(base64: string, mimeType: string): Promise<boolean> {
  if (estimateSize(base64) > MAX_TAKEN_BYTES) return false;
  const { width, height } = await loadImage(`data:${mimeType};base64,${base64}`);
  return Math.max(width, height) <= MAX_TAKEN_SIDE;
}

/** Providers take these, and they are compressed by themselves. PNG grows out of bounds, and all others are refused. */
const FITTING_TYPES = ['image/jpeg', 'image/gif', 'image/webp'];

export function isCompressibleImage(mimeType: string): boolean {
  return !FITTING_TYPES.includes(mimeType);
}

export async function reencodeAsJpeg(
  base64: string,
  mimeType: string,
  longestSide = LONGEST_SIDE,
): Promise<CompressedImage> {
  const image = await loadImage(`data:${mimeType};base64,${base64}`);
  const fittingScale = longestSide / Math.max(image.width, image.height);
  // Drawings have no size of their own, and small ones could not be read.
  const scale = mimeType === 'image/svg+xml' ? fittingScale : Math.min(1, fittingScale);
  const surface = document.createElement('canvas');
  surface.width = Math.round(image.width * scale);
  surface.height = Math.round(image.height * scale);
  const context = surface.getContext('2d');
  if (!context) throw new Error('Failed to get canvas context');
  // JPEG knows no transparency, which would turn black.
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, surface.width, surface.height);
  context.drawImage(image, 0, 0, surface.width, surface.height);
  const encoded = surface.toDataURL('image/jpeg', JPEG_QUALITY).split(',')[1];
  if (!encoded) throw new Error('Canvas toDataURL returned empty result');

  const originalSize = estimateSize(base64);
  const compressedSize = estimateSize(encoded);
  return {
    base64: encoded,
    mimeType: 'image/jpeg',
    originalSize,
    compressedSize,
    compressionRatio: compressedSize / originalSize,
  };
}

function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Failed to load image for compression'));
    image.src = address;
  });
}

function estimateSize(base64: string): number {
  return Math.ceil(base64.length * 0.75);
}
