import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { nameImage } from './clean-html.js';
import { markdownToHtml } from './markdown-to-html.js';

type PictureFolders = {
  /** The folder of the page that shows them, below the root of the export. */
  root: string;
  pageFolder: string;
  profileDir: string;
};

/** What every browser shows. */
const PICTURE = /^\.(avif|bmp|gif|jpe?g|png|webp)$/i;
const WITH_SCHEME = /^[a-z][a-z\d+.-]*:/i;
const PLACE = /\0(\d+)\0/g;

/** Like `markdownToHtml`, with the pictures that lie beside the page copied to the user's files, where its editor looks for them. */
export async function markdownWithPictures(markdown: string, folders: PictureFolders): Promise<string> {
  const pictures: { src: string; alt: string }[] = [];
  const html = markdownToHtml(markdown.replaceAll('\0', ''), (picture) =>
    WITH_SCHEME.test(picture.src) ? undefined : `\0${pictures.push(picture) - 1}\0`,
  );
  const written = await Promise.all(
    pictures.map(async (picture) => {
      const address = await keepPicture(picture.src, folders).catch(() => undefined);
      return address
        ? `<img src="${escapeHtml(address)}" alt="${escapeHtml(picture.alt)}">`
        : nameImage(picture);
    }),
  );
  return html.replace(PLACE, (_place, number) => written[Number(number)]!);
}

/** Answers the address by which a page shows it. Pictures of the same content share one file. */
async function keepPicture(src: string, { root, pageFolder, profileDir }: PictureFolders) {
  const file = resolveWithinRoot(root, join(pageFolder, decodeURIComponent(src)));
  const extension = extname(src).toLowerCase();
  if (!file.ok || !PICTURE.test(extension)) return undefined;
  const bytes = await readFile(file.path);
  const hash = createHash('sha256').update(bytes).digest('hex').slice(0, 32);
  const path = `images/imported_${hash}${extension}`;
  const target = resolveWithinRoot(profileDir, `files/${path}`);
  if (!target.ok) return undefined;
  if (!(await exists(target.path))) await writeFileAtomic(target.path, bytes);
  return `/api/fs/raw?filePath=${encodeURIComponent(path)}&projectId=profile`;
}
