import { storeTextImage } from '#lib/files/store-text-image.js';
import { readDataUrl } from '#lib/images/data-url.js';
import type { StoredImage } from '#lib/ui/rich-text/rich-text.js';
import { randomLetters } from '#shared/values/random-id.js';

/** Where it cannot be stored, the image stays in the page's text, and is stored when the page is opened again. */
export function storePageImage(file: File): StoredImage {
  const image = storeTextImage(file, `notebook_${Date.now()}_${randomLetters(6)}`);
  image.stored.catch((error) => console.error('Failed to save image:', error));
  return image;
}

/** The page with files in place of the images that lie in its text. */
export async function storeDataImages(html: string): Promise<string> {
  if (!/<img[^<>]*\ssrc=["']?data:/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const images = body.querySelectorAll<HTMLImageElement>('img[src^="data:image/" i]');
  const changes = await Promise.all(Array.from(images, storeDataImage));
  return changes.includes(true) ? body.innerHTML : html;
}

/** Gives whether the image has another address now. */
async function storeDataImage(image: HTMLImageElement): Promise<boolean> {
  const file = readDataUrl(image.src);
  if (!file) return false;
  try {
    const name = `notebook_migrated_${Date.now()}_${randomLetters(6)}`;
    image.setAttribute('src', await storeTextImage(file, name).stored);
    return true;
  } catch (error) {
    console.error('Failed to migrate base64 image:', error);
    return false;
  }
}
