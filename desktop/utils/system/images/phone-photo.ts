import { open, readFile } from 'node:fs/promises';
import { findPictureType } from '#shared/values/picture-type.js';
import { createHeicConverter } from './heic-converter.js';

const SIGN_BYTES = 64;
const converter = createHeicConverter();

/**
 * As JPEG what only its name calls so: phones send photos that no browser shows, and those are kept as they came. Null for any
 * other file, and for a photo that cannot be read.
 */
export async function convertPhonePhoto(path: string): Promise<Buffer | null> {
  try {
    return (await isHeic(path)) ? await converter.convert(await readFile(path)) : null;
  } catch {
    return null;
  }
}

async function isHeic(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(SIGN_BYTES), 0, SIGN_BYTES, 0);
    return findPictureType(buffer.subarray(0, bytesRead)) === 'image/heic';
  } finally {
    await file.close();
  }
}
