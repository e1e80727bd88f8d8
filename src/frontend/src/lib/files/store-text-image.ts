import type { StoredImage } from '../ui/rich-text/rich-text.js';
import { imageExtension, storeFile } from './store-file.js';

/** Keeps an image of a text among the profile's files, under a name without its ending. */
export function storeTextImage(file: File, name: string): StoredImage {
  const path = `images/${name}.${imageExtension(file.type)}`;
  // Photos that no page can show become JPEG, which takes seconds. The text may have been left by then.
  const address = addressOf(path.replace(/\.(heic|heif|tiff)$/, '.jpg'));
  return { address, stored: storeFile(file, path, 'profile').then(addressOf) };
}

function addressOf(filePath: string): string {
  return `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=profile`;
}
