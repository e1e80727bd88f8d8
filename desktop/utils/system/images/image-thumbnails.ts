import { readFile, stat } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { removeFile } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { getBoundedImageDimensions } from './image-bounds.js';
import { openImage } from './open-image.js';
import { convertPhonePhoto } from './phone-photo.js';

const SUPPORTED_EXTENSIONS: ReadonlySet<string> = new Set(['.png', '.jpg', '.jpeg', '.webp', '.gif', '.bmp']);
const WIDTH = 512;
const JPEG_QUALITY = 80;
const MAX_SOURCE_BYTES = 25 * 1024 * 1024;

/**
 * Answers a small JPEG of an image, made at the first call and kept beside it until the image changes. Null when none
 * can or need be made; the image itself does then. The caller has proven the path.
 */
export async function ensureThumbnail(imagePath: string): Promise<string | null> {
  if (!SUPPORTED_EXTENSIONS.has(extname(imagePath).toLowerCase())) return null;
  // Proven too: the folder of thumbnails may be a link to files that are nobody's to see.
  const place = resolveWithinRoot(dirname(imagePath), nameThumbnail(imagePath));
  if (!place.ok) return null;
  const { path } = place;
  try {
    // A canvas asks for one image several times at once; only the first call does the work.
    return await fileQueue.run(path, async () => {
      const image = await stat(imagePath);
      if (!image.isFile() || image.size > MAX_SOURCE_BYTES) return null;
      const thumbnail = await stat(path).catch(() => null);
      // An older image that was given the name of a deleted one tells so by its `ctime` only.
      if (thumbnail && thumbnail.mtimeMs > Math.max(image.mtimeMs, image.ctimeMs)) return path;

      const jpeg = await drawThumbnail((await convertPhonePhoto(imagePath)) ?? (await readFile(imagePath)));
      if (!jpeg) return null;
      await writeFileAtomic(path, jpeg);
      return path;
    });
  } catch {
    // Damaged, of a rare kind or in a folder that cannot be written: the full image still shows.
    return null;
  }
}

/** Goes with the image: a small one shows as much. */
export async function removeThumbnail(imagePath: string): Promise<boolean> {
  try {
    return await removeFile(join(dirname(imagePath), nameThumbnail(imagePath)));
  } catch (error) {
    // The longest names leave no room for the ending, so there never was one.
    if ((error as NodeJS.ErrnoException).code === 'ENAMETOOLONG') return false;
    throw error;
  }
}

const nameThumbnail = (imagePath: string) => `.thumbs/${basename(imagePath)}.jpg`;

async function drawThumbnail(file: Buffer): Promise<Buffer | null> {
  // Before anything is decoded: a small file can hold more pixels than the memory.
  if (getBoundedImageDimensions(file).width <= WIDTH) return null;
  const image = await openImage(file);
  return image
    .autoOrient()
    .resize({ width: WIDTH, withoutEnlargement: true })
    .flatten({ background: 'white' })
    .jpeg({ quality: JPEG_QUALITY })
    .toBuffer();
}
