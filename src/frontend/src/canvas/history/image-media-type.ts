import { NO_PICTURE } from '#lib/files/readable-picture.js';
import { findBase64PictureType, type PictureType } from '#shared/values/picture-type.js';

/** By its bytes alone: over a page that was saved as "plan.png", providers refuse the whole conversation. */
export function requireImageType(base64: string): PictureType {
  const type = findBase64PictureType(base64);
  if (!type) throw new Error(NO_PICTURE);
  return type;
}
