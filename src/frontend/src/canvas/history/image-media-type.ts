import { ownValue } from '#shared/values/unknown-values.js';

const MEDIA_TYPES: Record<string, string> = {
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  avif: 'image/avif',
};

/** The type of an image file by its name. Most that say nothing of themselves are photos. */
export function imageMediaType(fileName: string): string {
  return ownValue(MEDIA_TYPES, fileName.split('.').at(-1)!.toLowerCase()) ?? 'image/jpeg';
}
