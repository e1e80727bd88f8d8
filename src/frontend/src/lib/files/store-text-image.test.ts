import { expect, test } from 'vitest';
import { storeTextImage } from './store-text-image.js';

/** The address is in the text before the image is stored, and stays there where the text is closed at once. */
test.each([
  ['image/png', 'png'],
  ['image/heic', 'jpg'],
  ['image/heif', 'jpg'],
  ['image/tiff', 'jpg'],
])(
  'an image of the type %s has from the start the address under which the server keeps it',
  (type, ending) => {
    const { address, stored } = storeTextImage(new File(['x'], 'photo', { type }), 'bay');
    stored.catch(() => {});
    expect(address).toBe(`/api/fs/raw?filePath=images%2Fbay.${ending}&projectId=profile`);
  },
);
