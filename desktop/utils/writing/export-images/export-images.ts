import type { DocxImageLoader } from './image-loader.js';
import type { LoadedExportImage } from './sanitize-raster.js';

const DEFAULT_MAX_EXPORT_IMAGES = 32;
const DEFAULT_MAX_EXPORT_BYTES = 32 * 2 ** 20;
const DEFAULT_TIMEOUT_MS = 15_000;

/**
 * The images of one document by their sources, as far as they can be had within its limits. One after another, so that
 * no more than one is in the works at a time. Never rejects: a text without its images is still worth exporting.
 */
export async function loadBoundedExportImages(
  sources: string[],
  imageLoader: DocxImageLoader,
  { timeoutMs = DEFAULT_TIMEOUT_MS }: { timeoutMs?: number } = {},
): Promise<Map<string, LoadedExportImage>> {
  const images = new Map<string, LoadedExportImage>();
  const batch = new AbortController();
  const timer = setTimeout(() => batch.abort(), timeoutMs);
  let totalBytes = 0;
  for (const source of [...new Set(sources.filter(Boolean))].slice(0, DEFAULT_MAX_EXPORT_IMAGES)) {
    if (batch.signal.aborted) break;
    try {
      const image = await imageLoader.load(source, { signal: batch.signal });
      // A smaller one may still find room.
      if (totalBytes + image.buffer.length > DEFAULT_MAX_EXPORT_BYTES) continue;
      totalBytes += image.buffer.length;
      images.set(source, image);
    } catch {
      // The document says in its place that it is missing.
    }
  }
  clearTimeout(timer);
  return images;
}
