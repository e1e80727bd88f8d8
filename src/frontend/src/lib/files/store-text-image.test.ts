import { expect, test } from 'vitest';
import { storeTextImage } from './store-text-image.js';

/** A text that is closed at once keeps this address for good. */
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
