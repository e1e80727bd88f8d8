import { errorMessage } from '../../../shared/records.js';
import { randomBase36 } from '../../../shared/writing-piece.js';
import { imageExtension, storeFile } from '../canvas/files/store-file.js';
import type { StoredImage } from '../lib/ui/rich-text/rich-text.js';

/** Keeps an image of a draft among the profile's files. What goes wrong is told, and the image leaves the text. */
export function storeStudioImage(file: File, tellFailure: (message: string) => void): StoredImage {
  const path = `images/writing-${Date.now()}-${randomBase36(4)}.${imageExtension(file.type)}`;
  const stored = storeFile(file, path, 'profile').then(addressOf);
  stored.catch((error) => tellFailure(errorMessage(error) || 'Failed to upload image'));
  return { address: addressOf(path), stored };
}

function addressOf(filePath: string): string {
  return `/api/fs/raw?filePath=${encodeURIComponent(filePath)}&projectId=profile`;
}
