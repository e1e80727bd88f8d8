import type { SourceFile } from '#base/archives/file-source.js';
import type { ImportedMessageMemory } from '../importer-contract.js';
import { readDrawnImages, readRealNames } from './file-lists.js';
import { createImageCopier } from './image-files.js';
import { extractImageRefs } from './image-refs.js';
import type { ChatGptMessage } from './read-message.js';

/** The pictures of an export: tells which ones its messages show, and copies them into a folder. */
export async function openExportImages(files: readonly SourceFile[], folder: string) {
  const drawnImages = await readDrawnImages(files);
  const bring = createImageCopier({ files, realNames: await readRealNames(files), folder });
  const shownIds = new Set<string>();

  /** What the memory of a message keeps of its pictures. */
  function describe({ id, source }: ChatGptMessage): ImportedMessageMemory['data'] {
    const shown = extractImageRefs(source);
    for (const image of shown) shownIds.add(image.id);
    // Some exports show them in messages of their own as well.
    const drawnIds = (drawnImages.get(id) ?? []).filter((drawnId) => !shownIds.has(drawnId));
    const imageRefs = [...shown, ...drawnIds.map((drawnId) => ({ id: drawnId, width: 0, height: 0 }))];
    return imageRefs.length > 0 ? { imageRefs } : undefined;
  }

  return { describe, bring };
}
