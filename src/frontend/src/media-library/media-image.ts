import type { MediaLibraryImage } from '../../../shared/media-library.js';
import { withPageKey } from '../lib/page-key.js';

export type MediaFilter = { search: string; type: string; projectId: string; projectName?: string };

export const ALL = 'all';

export function filterImages(
  images: MediaLibraryImage[],
  { search, type, projectId }: MediaFilter,
): MediaLibraryImage[] {
  const wanted = search.trim().toLowerCase();
  return images.filter(
    (image) =>
      (type === ALL || type === image.type) &&
      (projectId === ALL || projectId === image.projectId) &&
      image.fileName.toLowerCase().includes(wanted),
  );
}

export function mediaImageUrl({ filePath, projectId }: MediaLibraryImage, thumbnail = false): string {
  const address = withPageKey(
    `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=${encodeURIComponent(projectId)}`,
  );
  return thumbnail ? `${address}&thumbnail=1` : address;
}

/** The projects that have images, as the choices of a filter. */
export function listProjects(images: MediaLibraryImage[]): { value: string; label: string }[] {
  const names = new Map(images.map(({ projectId, projectName }) => [projectId, projectName]));
  return [...names].map(([value, label]) => ({ value, label }));
}
