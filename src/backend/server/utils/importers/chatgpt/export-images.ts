import type { SourceFile } from '#base/archives/file-source.js';
import type { ImportedMessageMemory } from '../importer-contract.js';
import { readDrawnImages, readRealNames } from './file-lists.js';
import { copyImagesToStaging } from './image-files.js';
import { extractImageRefs } from './image-refs.js';
import type { ChatGptMessage } from './read-message.js';

/** The pictures of an export: notes which ones its messages show, and copies them in the end. */
export async function openExportImages(files: readonly SourceFile[]) {
  const drawnImages = await readDrawnImages(files);
  const shownIds = new Set<string>();

  /** What the memory of a message keeps of its pictures. */
  function describe({ id, source }: ChatGptMessage): ImportedMessageMemory['data'] {
    const drawn = (drawnImages.get(id) ?? []).map((drawnId) => ({ id: drawnId, width: 0, height: 0 }));
    const imageRefs = [...extractImageRefs(source), ...drawn];
    for (const image of imageRefs) shownIds.add(image.id);
    return imageRefs.length > 0 ? { imageRefs } : undefined;
  }

  /** Copies those that are wanted. Answers how many these are, and how many of them are there. */
  async function copyTo(folder: string, isWanted: (id: string) => boolean) {
    const ids = [...shownIds].filter(isWanted);
    if (ids.length === 0) return { wanted: 0, copied: 0 };
    const options = { files, realNames: await readRealNames(files), folder };
    return { wanted: ids.length, copied: await copyImagesToStaging(ids, options) };
  }

  return { describe, copyTo };
}
