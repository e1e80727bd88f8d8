import { joinPath } from './folder-path.js';

/** One line of a folder's listing. */
type ListedEntry = {
  name: string;
  isFolder: boolean;
  isImage: boolean;
  /** What is known of a file; missing for folders, and for what cannot be read. */
  facts?: { kind: string; size: number; modified: string };
};

/** Reads "notes (old).md (File, 12 bytes, Modified: 1/2/2026, 10:00:00 AM)". */
export function readListedEntry(item: string): ListedEntry {
  // The facts come last and hold no further bracket, but names do.
  const factsStart = item.lastIndexOf(' (');
  const name = factsStart > 0 ? item.slice(0, factsStart) : item;
  const [, kind = '', size, modified = ''] =
    /^ \((\w+), (\d+) bytes?, (.*)\)$/.exec(item.slice(factsStart)) ?? [];
  return {
    name,
    isFolder: item.slice(factsStart).toLowerCase().startsWith(' (directory'),
    isImage: /\.(jpe?g|png|gif|bmp|webp)$/i.test(name),
    ...(size && { facts: { kind, size: Number(size), modified } }),
  };
}

/** What a file takes along when it is dragged onto the canvas; null for what cannot be dragged. */
export function describeDrag(item: string, folder: string, projectId: string | undefined) {
  const { name, isImage, facts } = readListedEntry(item);
  if (!facts) return null;
  return {
    type: isImage ? 'image' : 'file',
    fileName: name,
    filePath: joinPath(folder, name),
    fileType: facts.kind,
    fileSize: facts.size,
    lastModified: facts.modified,
    projectId,
    fullItemString: item,
    isImage,
  };
}
