/*
 * Converts image bytes to JPEG with the image library, and on macOS with the system tool `sips`
 * when that fails. Photos with HEVC compression take a detour: they are decoded in a worker,
 * encoded from raw pixels and given their colour profile back. Both ways end in the same check of
 * the output. An error about a limit stops the conversion at once, while another one is kept as
 * text and becomes part of the final message.
 */
import { tmpdir } from 'node:os';
import { resolve } from 'node:path';
import { errorMessage } from '#shared/values/unknown-values.js';
import { addColorProfile } from './color-profile.js';
import { decodeHeif } from './decode-heif.js';
import {
  assertBoundedImageDimensions,
  getBoundedImageDimensions,
  MAX_IMAGE_INPUT_PIXELS,
} from './image-bounds.js';
import { convertWithSips } from './sips.js';

type ConverterOptions = {
  /** As users know it, for what they are told. */
  format?: 'HEIC' | 'TIFF';
  platform?: NodeJS.Platform;
  tempRoot?: string;
  maxSourceBytes?: number;
  maxOutputBytes?: number;
  maxInputPixels?: number;
};

export const DEFAULT_MAX_SOURCE_BYTES = 25 * 1024 * 1024;
export const DEFAULT_MAX_OUTPUT_BYTES = 25 * 1024 * 1024;

const JPEG_QUALITY = 90;

/** Turns photos that no browser shows into JPEG. What it throws is for the user to read. */
export function createHeicConverter({
  format = 'HEIC',
  platform = process.platform,
  tempRoot = tmpdir(),
  maxSourceBytes = DEFAULT_MAX_SOURCE_BYTES,
  maxOutputBytes = DEFAULT_MAX_OUTPUT_BYTES,
  maxInputPixels = MAX_IMAGE_INPUT_PIXELS,
}: ConverterOptions = {}) {
  async function convert(bytes: Uint8Array): Promise<Buffer> {
    // Stands before the `try`, so an input that is too large reaches neither decoder.
    if (bytes.length > maxSourceBytes) {
      throw new Error(`${format} source image exceeds ${maxSourceBytes} bytes`);
    }
    try {
      // The `await` inside the `try` matters: without it a failed encoding would pass by the
      // `catch` and the system tool would not be tried.
      return checkOutput(await encodeJpeg(bytes));
    } catch (error) {
      // Another decoder would meet the same limit, at the price that the limit is there to save.
      if (isSafetyLimitError(error)) throw error;
      const failure = `image library: ${errorMessage(error)}`;
      if (platform !== 'darwin') throw new Error(`${format} conversion failed (${failure})`);
      return convertWithSystemTool(bytes, failure);
    }
  }

  /** macOS reads also the variants that only its own devices write. */
  async function convertWithSystemTool(bytes: Uint8Array, failure: string): Promise<Buffer> {
    try {
      const limits = { maxOutputBytes, maxInputPixels };
      return checkOutput(await convertWithSips(bytes, { tempRoot: resolve(tempRoot), ...limits }));
    } catch (error) {
      // Names both causes, as the first failure would otherwise be lost.
      throw new Error(`${format} conversion failed (${failure}; sips: ${errorMessage(error)})`);
    }
  }

  async function encodeJpeg(bytes: Uint8Array): Promise<Buffer> {
    const { default: sharp } = await import('sharp');
    const image = sharp(bytes, { limitInputPixels: maxInputPixels, failOn: 'error' });
    const { compression, width, height, icc } = await image.metadata();
    // The metadata comes from the header, so the kind is known before any pixel is decoded. What
    // is not HEVC, such as a PNG under this name, is handled by the image library alone.
    if (compression !== 'hevc') return image.autoOrient().jpeg({ quality: JPEG_QUALITY }).toBuffer();

    // The worker is told no limit, so the declared size has to be checked before it starts.
    assertBoundedImageDimensions({ width, height }, maxInputPixels);
    const photo = await decodeHeif(bytes);
    const raw = { width: photo.width, height: photo.height, channels: 4 } as const;
    const jpeg = await sharp(photo.data, { raw }).jpeg({ quality: JPEG_QUALITY }).toBuffer();
    // Raw pixels carry no profile, so the one read from the source is put into the finished JPEG.
    return addColorProfile(jpeg, icc);
  }

  function checkOutput(jpeg: Buffer): Buffer {
    if (jpeg.length === 0) throw new Error('Converted image is empty');
    if (jpeg.length > maxOutputBytes) throw new Error(`Converted image exceeds ${maxOutputBytes} bytes`);
    // Called for its errors: it refuses output whose header cannot be read or declares too many
    // pixels.
    getBoundedImageDimensions(jpeg, maxInputPixels);
    return jpeg;
  }

  return { convert };
}

/**
 * Goes by the wording, so the messages here and in `image-bounds.ts` must keep these phrases:
 * "decoded-pixel limit" matches through its end "pixel limit". "Converted image is empty" does not
 * match and lets the system tool try.
 */
export function isSafetyLimitError(error: unknown): boolean {
  return /pixel limit|source image exceeds|converted image exceeds/i.test(errorMessage(error));
}
