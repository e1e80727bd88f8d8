import type { StoredImage } from '../ui/rich-text/rich-text.js';
import { imageExtension, storeFile } from './store-file.js';

/** Keeps an image of a text among the profile's files. `name` has no ending. */
export function storeTextImage(file: File, name: string): StoredImage {
  const path = `images/${name}.${imageExtension(file.type)}`;
  // The server turns photos that no browser shows into JPEG. That takes seconds, and the text may be closed by then, so
  // it gets the later address at once.
  const address = addressOf(path.replace(/\.(heic|heif|tiff)$/, '.jpg'));
  return { address, stored: storeFile(file, path, 'profile').then(addressOf) };
}

function addressOf(filePath: string): string {
  return `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=profile`;
}
