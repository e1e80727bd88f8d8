/** Where the files of the user's own storage are read. */
const FILE_ROUTE = '/api/fs/raw';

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
      if (data) image.setAttribute('src', data);
    }),
  );
  return body.innerHTML;
}

async function readOwnImage(source: string): Promise<string | null> {
  if (!source || /^(data|https?):/i.test(source) || !URL.canParse(source, location.origin)) return null;
  const url = new URL(source, location.origin);
  if (url.origin !== location.origin || url.pathname !== FILE_ROUTE) return null;
  const response = await fetch(url);
  const file = await response.blob();
  return response.ok && file.type.startsWith('image/') ? readDataUrl(file) : null;
}

function readDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
