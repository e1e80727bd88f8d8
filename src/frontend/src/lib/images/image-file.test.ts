/*
 * Checks which ending and which proposed name an image gets from its file name, path or title.
 */
import { expect, test } from 'vitest';
import { imageFileExtension, suggestImageFileName } from './image-file.js';

// `backup` has six letters, over the limit of five, so `png` is used, yet the name still loses it:
// `archive.png`.
test.each([
  [{ fileName: 'photo.JPEG' }, 'jpeg', 'photo.jpeg'],
  [{ fileName: 'photo' }, 'png', 'photo.png'],
  [{ fileName: 'archive.backup' }, 'png', 'archive.png'],
  [{ filePath: 'images/sun.webp', title: 'My Chart: Q3!' }, 'webp', 'my-chart-q3.webp'],
  [{ title: 'Größe: Öl' }, 'png', 'größe-öl.png'],
  [{ title: '…' }, 'png', 'image.png'],
])('%j is saved as .%s', (image, extension, name) => {
  expect(imageFileExtension(image)).toBe(extension);
  expect(suggestImageFileName(image, extension)).toBe(name);
});
