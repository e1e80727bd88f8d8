import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { isRecord, listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import { relativizeLegacyAbsolute } from '../../system/storage/legacy-paths.js';

/** In the form in which models take images. */
export type SeedPhoto = {
  mediaType: string;
  base64: string;
  altText: string | null;
  width: number | null;
  height: number | null;
  bytes: number;
};

/** Those that every provider reads. */
const MEDIA_TYPES: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
};
/** As a text it grows by a third, and one provider refuses images above 5 MB. */
const MAX_PHOTO_BYTES = 4 * 2 ** 20;

/** The first photo of a tweet, from the copy that its import has made. Null when it can't be shown to a model. */
export async function readSeedPhoto(media: unknown, profileRoot: string): Promise<SeedPhoto | null> {
  const photo = listOf(media)
    .filter(isRecord)
    .find(({ type, localPath }) => (!type || type === 'photo') && textOf(localPath));
  if (!photo) return null;
  const localPath = textOf(photo.localPath);
  const mediaType = ownValue(MEDIA_TYPES, extname(localPath).toLowerCase());
  // Records also come from other devices and from imports, and the photo is sent to a provider.
  const file = resolveWithinRoot(profileRoot, relativizeLegacyAbsolute(profileRoot, profileRoot, localPath));
  if (!mediaType || !file.ok) return null;
  try {
    const { size } = await stat(file.path);
    if (size > MAX_PHOTO_BYTES) return null;
    const { altText, width, height } = photo;
    return {
      mediaType,
      base64: await readFile(file.path, 'base64'),
      altText: textOf(altText) || null,
      width: Number(width) || null,
      height: Number(height) || null,
      bytes: size,
    };
  } catch {
    // The tweet is worth starting from without its photo.
    return null;
  }
}
