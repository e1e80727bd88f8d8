import type { ImageRef } from '#lib/images/image-file.js';
import { withPageKey } from '#lib/server/page-key.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { foldText } from '#shared/texts/fold-text.js';

export type MediaFilter = { search: string; type: string; projectId: string; projectName?: string };

export const ALL = 'all';

export function filterImages(
  images: MediaLibraryImage[],
  { search, type, projectId }: MediaFilter,
): MediaLibraryImage[] {
  const wanted = toWords(search);
  const found = images.filter(
    (image) =>
      (type === ALL || type === image.type) &&
      (projectId === ALL || projectId === image.projectId) &&
      toWords(image.fileName).includes(wanted.trim()),
  );
  // Who looks for "rain" hardly means the train.
  const beginsWord = ({ fileName }: MediaLibraryImage) => toWords(fileName).includes(wanted.trimEnd());
  return found.toSorted((a, b) => Number(beginsWord(b)) - Number(beginsWord(a)));
}

/** " rain garden png" for "Rain-garden.png": people remember the words of a name, and not what stands between them. */
function toWords(text: string): string {
  return ` ${foldText(text)}`.replace(/[^\p{L}\p{N}]+/gu, ' ');
}

export const ORDERS = [
  { value: 'newest', label: 'Newest first' },
  { value: 'oldest', label: 'Oldest first' },
  { value: 'largest', label: 'Largest first' },
];

export function sortImages(images: MediaLibraryImage[], order: string): MediaLibraryImage[] {
  // The server lists the newest first.
  if (order === 'newest') return images;
  return order === 'oldest' ? images.toReversed() : images.toSorted((a, b) => b.size - a.size);
}

export function refToImage({ filePath, projectId, fileName, type }: MediaLibraryImage): ImageRef {
  return { filePath, projectId, fileName, title: fileName, isSvg: type === 'svg' };
}

/** By which texts name an image. */
export function mediaImageAddress({ filePath, projectId }: MediaLibraryImage): string {
  return `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=${encodeURIComponent(projectId)}`;
}

/** For the screen. A file that is written again keeps its address, and the browser would show the old one. */
export function mediaImageUrl(image: MediaLibraryImage, thumbnail = false): string {
  const url = withPageKey(`${mediaImageAddress(image)}&v=${image.mtime}`);
  return thumbnail ? `${url}&thumbnail=1` : url;
}

/** The projects that have images, as the choices of a filter. */
export function listProjects(images: MediaLibraryImage[]): { value: string; label: string }[] {
  const names = new Map(images.map(({ projectId, projectName }) => [projectId, projectName]));
  return [...names].map(([value, label]) => ({ value, label }));
}
