import type { RouteContext } from '../../../server/route-context.js';
import type { SafeFetch } from '../../system/http/safe-fetch.js';
import { DocxImageError } from './image-error.js';
import { parseInternalImageSource } from './internal-source.js';
import {
  detectRasterType,
  type LoadedExportImage,
  type RasterType,
  sanitizeRaster,
} from './sanitize-raster.js';

export type DocxImageLoader = {
  load(source: string, options?: { signal?: AbortSignal }): Promise<LoadedExportImage>;
};

type Options = Partial<Pick<RouteContext, 'resolveInternalImage'>> & {
  safeFetch: SafeFetch;
  timeoutMs?: number;
};

/** With what an image claims to be. */
type ClaimedImage = { bytes: Buffer; contentType: string };

const MAX_BYTES = 10 * 2 ** 20;
const TIMEOUT_MS = 15_000;

const ACCEPT = 'image/png,image/jpeg,image/gif,image/bmp,image/webp';
const DATA_URL = /^data:(image\/[a-z]+);base64,([a-z\d+/]*={0,2})$/i;

const TYPES = new Map<string, RasterType>([
  ['image/png', 'png'],
  ['image/jpeg', 'jpg'],
  ['image/jpg', 'jpg'],
  ['image/gif', 'gif'],
  ['image/bmp', 'bmp'],
  ['image/webp', 'webp'],
]);

/**
 * Loads the images that a text names. The text may have been pasted from anywhere, so it can name images of the profile's
 * storage, of the public web and within itself, and nothing else.
 */
export function createDocxImageLoader({
  resolveInternalImage,
  safeFetch,
  timeoutMs = TIMEOUT_MS,
}: Options): DocxImageLoader {
  async function load(source: string, { signal }: { signal?: AbortSignal } = {}): Promise<LoadedExportImage> {
    const cancellation = new AbortController();
    const ended = new Promise<never>((_, reject) => {
      cancellation.signal.addEventListener('abort', () => reject(cancellation.signal.reason));
    });
    const cancel = () =>
      cancellation.abort(new DocxImageError('IMAGE_ABORTED', 'Image loading was cancelled'));
    const timer = setTimeout(
      () =>
        cancellation.abort(new DocxImageError('IMAGE_DEADLINE_EXCEEDED', 'Image loading deadline exceeded')),
      timeoutMs,
    );
    signal?.addEventListener('abort', cancel);
    if (signal?.aborted) cancel();
    try {
      return await Promise.race([ended, loadClean(source, cancellation.signal)]);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    }
  }

  async function loadClean(source: string, signal: AbortSignal): Promise<LoadedExportImage> {
    const { bytes, contentType } = await findImage(source, signal);
    const type = TYPES.get(contentType.split(';', 1)[0]!.trim().toLowerCase());
    if (!type) throw new DocxImageError('IMAGE_TYPE_FORBIDDEN', 'Image content type is not supported');
    if (detectRasterType(bytes) !== type) {
      throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image bytes do not match the supported content type');
    }
    signal.throwIfAborted();
    return sanitizeRaster(bytes, type, MAX_BYTES);
  }

  async function findImage(source: string, signal: AbortSignal): Promise<ClaimedImage> {
    const internal = parseInternalImageSource(source);
    if (internal) {
      if (!resolveInternalImage) {
        throw new DocxImageError('IMAGE_SOURCE_UNAVAILABLE', 'Internal image reader is unavailable');
      }
      const { stream, contentLength, contentType } = await resolveInternalImage(internal, { signal });
      return { bytes: await readBoundedStream(stream, contentLength), contentType };
    }
    if (/^data:/i.test(source)) return readDataUrl(source);
    // The application's own addresses are relative, and asking them would lend the text the user's rights.
    if (!/^https?:\/\//i.test(source)) {
      throw new DocxImageError('IMAGE_SOURCE_FORBIDDEN', 'Image source is not allowed');
    }
    const { statusCode, headers, body } = await safeFetch(source, {
      maxBytes: MAX_BYTES,
      timeoutMs,
      headers: { Accept: ACCEPT },
      signal,
    });
    if (statusCode < 200 || statusCode > 299) {
      throw new DocxImageError('IMAGE_FETCH_FAILED', 'Image source returned an unsuccessful status');
    }
    return { bytes: body, contentType: headers['content-type'] ?? '' };
  }

  return { load };
}

/** Leaving the loop closes the file. */
async function readBoundedStream(stream: AsyncIterable<Buffer>, contentLength: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of stream) {
    length += chunk.length;
    if (Math.max(length, contentLength) > MAX_BYTES) throw tooLarge();
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function readDataUrl(source: string): ClaimedImage {
  if (source.length > MAX_BYTES * 1.5) throw tooLarge();
  const [, contentType, data] = DATA_URL.exec(source) ?? [];
  if (!contentType || !data) {
    throw new DocxImageError('IMAGE_SOURCE_FORBIDDEN', 'Image source is not allowed');
  }
  const bytes = Buffer.from(data, 'base64');
  if (bytes.length > MAX_BYTES) throw tooLarge();
  if (bytes.toString('base64') !== data) {
    throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image data encoding is invalid');
  }
  return { bytes, contentType };
}

function tooLarge(): DocxImageError {
  return new DocxImageError('IMAGE_TOO_LARGE', 'Image exceeds the allowed size');
}
