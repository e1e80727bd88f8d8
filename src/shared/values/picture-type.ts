export type PictureType =
  `image/${'png' | 'jpeg' | 'gif' | 'webp' | 'bmp' | 'tiff' | 'avif' | 'heic' | 'svg+xml'}`;

/** Where nothing but a file's name is known. */
export const PICTURE_NAME = /\.(?:avif|bmp|gif|hei[cf]|jpe?g|png|svg|tiff?|webp)$/i;

/** An SVG drawing may begin with a long remark of the program that has written it. */
const HEAD_LENGTH = 3000;

const SIGNS: [PictureType, RegExp][] = [
  ['image/png', /^\x89PNG\r\n\x1a\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF[\s\S]{4}WEBP/],
  ['image/bmp', /^BM/],
  ['image/tiff', /^(?:II\*\0|MM\0\*)/],
  // Both are kept alike, and some files say only further on which of them they are.
  ['image/avif', /^[\s\S]{4}ftyp(?:[\s\S]{4}){0,8}?avi[fs]/],
  ['image/heic', /^[\s\S]{4}ftyp(?:hei[cmsx]|hev[cx]|mif1|msf1)/],
  [
    'image/svg+xml',
    /^(?:\xef\xbb\xbf)?\s*(?:<\?xml[^>]*>\s*)?(?:<!--(?:(?!-->)[\s\S])*-->\s*|<!DOCTYPE[^>[]*(?:\[[^\]]*\])?\s*>\s*)*<svg[\s>]/i,
  ],
];

/**
 * What kind of picture this is, by its first bytes: names and what others say of a file are often wrong, and a provider
 * refuses a whole conversation over it. Undefined for what is no picture.
 */
export function findPictureType(bytes: Uint8Array): PictureType | undefined {
  const head = Array.from(bytes.subarray(0, HEAD_LENGTH), (byte) => String.fromCharCode(byte)).join('');
  return SIGNS.find(([, sign]) => sign.test(head))?.[0];
}

/** How the names of such files end. */
export function pictureEnding(type: PictureType): string {
  return type === 'image/jpeg' ? 'jpg' : type.replace(/^image\/|\+.*/g, '');
}

/** The same for a picture within a message. */
export function findBase64PictureType(base64: string): PictureType | undefined {
  try {
    // Four letters stand for three bytes.
    const head = atob(base64.slice(0, (HEAD_LENGTH / 3) * 4));
    return findPictureType(Uint8Array.from(head, (letter) => letter.charCodeAt(0)));
  } catch {
    return undefined;
  }
}
