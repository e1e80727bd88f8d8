import { findPictureType } from '#shared/values/picture-type.js';

export const NO_PICTURE = 'It is no picture that can be opened, or it is damaged.';

/** The server makes JPEGs of these, which few browsers show. */
const CONVERTED_NAME = /\.(?:hei[cf]|tiff?)$/i;
const CONVERTED_TYPES: unknown[] = ['image/heic', 'image/tiff'];

/** A name proves nothing, and over one file that is no picture providers refuse the whole conversation. */
export async function isReadablePicture(file: File): Promise<boolean> {
  if (CONVERTED_NAME.test(file.name)) return true;
  const address = URL.createObjectURL(file);
  const image = new Image();
  try {
    image.src = address;
    await image.decode();
    return true;
  } catch {
    const head = await file.slice(0, 64).arrayBuffer();
    return CONVERTED_TYPES.includes(findPictureType(new Uint8Array(head)));
  } finally {
    URL.revokeObjectURL(address);
  }
}
