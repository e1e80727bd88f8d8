/*
 * Decodes a base64 image in the browser and has it encoded anew as JPEG if its longer side is over
 * the limit or its type is compressible. Otherwise, or when a step throws, the caller gets its own
 * input back.
 */
import { errorMessage } from '../../../../shared/unknown-values.js';
import { isCompressibleImage, reencodeAsJpeg } from '../history/image-compression.js';

const LONGEST_SIDE = 1024;

type EncodedImage = { base64: string; mimeType: string };

/** Makes an image small enough for the models. Never fails: what cannot be made smaller goes out as it is. */
export async function downscaleImageForModel(base64: string, mimeType: string): Promise<EncodedImage> {
  try {
    const image = new Image();
    image.src = `data:${mimeType};base64,${base64}`;
    await image.decode();
    // The 1 keeps small images from growing: 2048x1024 gives 0.5, 500x500 gives 1.
    const scale = Math.min(1, LONGEST_SIDE / Math.max(image.width, image.height));
    if (scale === 1 && !isCompressibleImage(mimeType)) return { base64, mimeType };

    const smaller = await reencodeAsJpeg(base64, mimeType);
    // Worked out for the log alone; reencodeAsJpeg is not given the scale.
    const sides = [1, scale].map((by) => `${Math.round(image.width * by)}x${Math.round(image.height * by)}`);
    const sizes = [base64, smaller.base64].map(({ length }) => `${Math.round(length / 1024)}KB`);
    console.log(`[graphLinearizer] Image resized: ${sides.join(' -> ')}, ${sizes.join(' -> ')}`);
    return { base64: smaller.base64, mimeType: smaller.mimeType };
  } catch (error) {
    console.warn(`[graphLinearizer] An image goes out as it is: ${errorMessage(error)}`);
    return { base64, mimeType };
  }
}
