import { GREY } from '#lib/ui/tinted-badge.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { ALL } from './media-image.js';

/** Where the images come from, in the order in which they are offered. */
const MEDIA_TYPES: Record<string, { label: string; color: string; title?: string }> = {
  generated: { label: 'Generated', color: '#fb7185' },
  pasted: { label: 'Pasted', color: '#c084fc' },
  svg: { label: 'SVG', color: '#818cf8' },
  book: { label: 'Book Club', color: '#fbbf24' },
  mobile: { label: 'Lumora chat', color: '#34d399', title: 'Photos from the chat with Lumora on your phone' },
};

export function describeMediaType(type: string): { label: string; color: string } {
  return ownValue(MEDIA_TYPES, type) ?? { label: type, color: GREY };
}

/** The choices of a filter, with how many images each has in the whole library. */
export function countMediaTypes(images: MediaLibraryImage[]) {
  const types = Object.entries(MEDIA_TYPES).map(([value, { label, title }]) => ({
    value,
    label,
    title,
    count: images.filter(({ type }) => type === value).length,
  }));
  return [{ value: ALL, label: 'All', count: images.length }, ...types];
}
