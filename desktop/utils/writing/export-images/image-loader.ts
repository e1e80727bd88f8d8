import type { RouteContext } from '../../../server/route-context.js';
import type { SafeFetch } from '../../system/http/safe-fetch.js';
import { DocxImageError } from './image-error.js';
import { parseInternalImageSource } from './internal-source.js';
import { type LoadedExportImage, sanitizeRaster } from './sanitize-raster.js';

export type DocxImageLoader = {
  /** A photo takes at most about `maxBytes`. */
  load(source: string, options?: { signal?: AbortSignal; maxBytes?: number }): Promise<LoadedExportImage>;
};

type Options = Partial<Pick<RouteContext, 'resolveInternalImage'>> & {
  safeFetch: SafeFetch;
  timeoutMs?: number;
};

/** As large as cameras and scanners make them: they are made smaller for the page. */
const MAX_BYTES = 100 * 2 ** 20;
/** The most that is ever fetched from an outside address. */
const MAX_WEB_BYTES = 10 * 2 ** 20;
const TIMEOUT_MS = 15_000;

const ACCEPT = 'image/png,image/jpeg,image/gif,image/bmp,image/webp,image/avif,image/svg+xml';
const DATA_URL = /^data:image\/[\w.+-]+;base64,([a-z\d+/]*={0,2})$/i;

/**
 * Loads the images that a text names. The text may have been pasted from anywhere, so it can name images of the profile's
 * storage, of the public web and within itself, and nothing else.
 */
export function createDocxImageLoader({
  resolveInternalImage,
  safeFetch,
  timeoutMs = TIMEOUT_MS,
}: Options): DocxImageLoader {
  const load: DocxImageLoader['load'] = async (source, { signal, maxBytes } = {}) => {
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
      return await Promise.race([ended, loadClean(source, cancellation.signal, maxBytes)]);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    }
  };

  async function loadClean(
    source: string,
    signal: AbortSignal,
    maxBytes?: number,
  ): Promise<LoadedExportImage> {
    const bytes = await readImage(source, signal);
    signal.throwIfAborted();
    return sanitizeRaster(bytes, maxBytes);
  }

  async function readImage(source: string, signal: AbortSignal): Promise<Buffer> {
    const internal = parseInternalImageSource(source);
    if (internal) {
      if (!resolveInternalImage) {
        throw new DocxImageError('IMAGE_SOURCE_UNAVAILABLE', 'Internal image reader is unavailable');
      }
      const { stream, contentLength } = await resolveInternalImage(internal, { signal });
      return readBoundedStream(stream, contentLength);
    }
    if (/^data:/i.test(source)) return readDataUrl(source);
    // The application's own addresses are relative, and asking them would lend the text the user's rights.
    if (!/^https?:\/\//i.test(source)) {
      throw new DocxImageError('IMAGE_SOURCE_FORBIDDEN', 'Image source is not allowed');
    }
    const { statusCode, headers, body } = await safeFetch(source, {
      maxBytes: MAX_WEB_BYTES,
      timeoutMs,
      headers: { Accept: ACCEPT },
      signal,
    });
    if (statusCode < 200 || statusCode > 299) {
      throw new DocxImageError('IMAGE_FETCH_FAILED', 'Image source returned an unsuccessful status');
    }
    // Which kind of image it is, its bytes tell better.
    if (!/^image\//i.test(headers['content-type'] ?? '')) {
      throw new DocxImageError('IMAGE_TYPE_FORBIDDEN', 'Image content type is not supported');
    }
    return body;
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

function readDataUrl(source: string): Buffer {
  if (source.length > MAX_BYTES * 1.5) throw tooLarge();
  const [, data] = DATA_URL.exec(source) ?? [];
  if (!data) {
    throw new DocxImageError('IMAGE_SOURCE_FORBIDDEN', 'Image source is not allowed');
  }
  const bytes = Buffer.from(data, 'base64');
  if (bytes.length > MAX_BYTES) throw tooLarge();
  if (bytes.toString('base64') !== data) {
    throw new DocxImageError('INVALID_IMAGE_BYTES', 'Image data encoding is invalid');
  }
  return bytes;
}

function tooLarge(): DocxImageError {
  return new DocxImageError('IMAGE_TOO_LARGE', 'Image exceeds the allowed size');
}
