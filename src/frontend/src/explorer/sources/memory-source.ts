import type { MemorySource } from '#shared/memory/memory-sources.js';

/** One folder of the memory store, as `GET /api/memory-sources` lists it. */
export type ExplorerSource = Omit<MemorySource, 'path'>;

/** One subfolder of a source. In the scene it is a small planet of its own, which flies out of its source's. */
export type SourceRay = { source: string; subfolder: string };

export function rayIdOf({ source, subfolder }: SourceRay): string {
  return `${source}-${subfolder}`;
}

function folderPathOf({ source, subfolder }: SourceRay): string {
  return `/api/memory-sources/${encodeURIComponent(source)}/${encodeURIComponent(subfolder)}`;
}

export function filesPathOf(ray: SourceRay): string {
  return `${folderPathOf(ray)}/files`;
}

export function contentPathOf(ray: SourceRay, fileName: string): string {
  return `${folderPathOf(ray)}/content/${encodeURIComponent(fileName)}`;
}
