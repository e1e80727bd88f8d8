import type { DocxImageLoader } from './image-loader.js';
import type { LoadedExportImage } from './sanitize-raster.js';

const MAX_EXPORT_BYTES = 32 * 2 ** 20;
const MAX_IMAGE_BYTES = 2 ** 20;
/** For all that have to come from the web: a page that never answers must not cost the user's own pictures. */
const WEB_TIMEOUT_MS = 15_000;

/**
 * The images of one document by their sources, as far as they can be had. Where there are many, each is made smaller. One
 * after another, so that no more than one is in the works at a time. Never rejects: a text without its images is still
 * worth exporting.
 */
export async function loadBoundedExportImages(
  sources: string[],
  imageLoader: DocxImageLoader,
  { timeoutMs = WEB_TIMEOUT_MS }: { timeoutMs?: number } = {},
): Promise<Map<string, LoadedExportImage>> {
  const images = new Map<string, LoadedExportImage>();
  const wanted = [...new Set(sources.filter(Boolean))];
  const maxBytes = Math.min(MAX_IMAGE_BYTES, MAX_EXPORT_BYTES / wanted.length);
  let totalBytes = 0;

  async function loadAll(group: string[], signal?: AbortSignal): Promise<void> {
    for (const source of group) {
      if (signal?.aborted) return;
      try {
        const image = await imageLoader.load(source, { signal, maxBytes });
        // A smaller one may still find room.
        if (totalBytes + image.buffer.length > MAX_EXPORT_BYTES) continue;
        totalBytes += image.buffer.length;
        images.set(source, image);
      } catch {
        // The document says in its place that it is missing.
      }
    }
  }

  const isOnWeb = (source: string) => /^https?:/i.test(source);
  const batch = new AbortController();
  const timer = setTimeout(() => batch.abort(), timeoutMs);
  await loadAll(wanted.filter(isOnWeb), batch.signal);
  clearTimeout(timer);
  await loadAll(wanted.filter((source) => !isOnWeb(source)));
  return images;
}
