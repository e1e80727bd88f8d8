import { imageExtension, storeFile } from './store-file.js';
import type { StoredImage } from './ui/rich-text/rich-text.js';

/** Keeps an image of a text among the profile's files, under a name without its ending. */
export function storeTextImage(file: File, name: string): StoredImage {
  const path = `images/${name}.${imageExtension(file.type)}`;
  // The server may have made another kind of image of it.
  const stored = storeFile(file, path, 'profile').then(addressOf);
  return { address: addressOf(path), stored };
}

function addressOf(filePath: string): string {
  return `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=profile`;
}
