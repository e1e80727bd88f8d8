import { readImageAsDataUrl } from '#lib/images/raw-file.js';
import { parseWorkspaceImageUrl } from '#lib/images/workspace-image.js';
import { PAPER_WIDTH } from '#lib/markdown/for-other-programs.js';

/**
 * The same HTML with the user's own images in it, which no other program could load. A text may name any address, so
 * nothing but a stored image is ever asked for.
 */
export async function inlineImagesAsDataUrls(html: string): Promise<string> {
  if (!/<img/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const images = [...body.querySelectorAll('img')];
  if (images.length === 0) return html;
  await Promise.all(
    images.map(async (image) => {
      const data = await readOwnImage(image.getAttribute('src') ?? '').catch(() => null);
      // One that cannot be read keeps its address, and the rest of the text can still be used.
      if (!data) return;
      image.setAttribute('src', data);
      if ((await measureWidth(data)) > PAPER_WIDTH) image.width = PAPER_WIDTH;
    }),
  );
  return body.innerHTML;
}

async function readOwnImage(source: string): Promise<string | null> {
  const file = /^(data|https?):/i.test(source) ? null : parseWorkspaceImageUrl(source);
  const data = file && (await readImageAsDataUrl(file.filePath, file.projectId));
  return data?.startsWith('data:image/') ? data : null;
}

async function measureWidth(source: string): Promise<number> {
  const image = new Image();
  image.src = source;
  // One that no browser can show is as wide as nothing.
  await image.decode().catch(() => {});
  return image.naturalWidth;
}
