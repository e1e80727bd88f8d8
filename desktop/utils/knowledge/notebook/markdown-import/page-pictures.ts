import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { hideData } from '#shared/markdown/hide-data.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { findPictureType, pictureEnding } from '#shared/values/picture-type.js';
import { createHeicConverter } from '../../../system/images/heic-converter.js';
import { callDocumentWorker } from '../../../writing/documents/call-document-worker.js';
import { nameImage } from './clean-html.js';
import { type PageHtml, preformatted, toPageHtml } from './markdown-to-html.js';

type PictureFolders = {
  /** The folder of the page that shows them, below the root of the export. */
  root: string;
  pageFolder: string;
  profileDir: string;
  /** Where a picture of this name lies, when it does not lie where the page says. */
  findPicture?: (name: string) => string | undefined;
  /** Hears of each picture that could not be copied. */
  onMissing?: (name: string) => void;
};

/** Longer texts would keep all requests waiting while they are converted. */
const LONGEST_HERE = 100_000;
const DATA = /^data:[^,]*;base64,/i;
const PLACE = /\0(\d+)\0/g;

/**
 * Like `markdownToHtml`, with the pictures that lie beside the page or within it copied to the user's files, where its
 * editor looks for them.
 */
export async function markdownWithPictures(markdown: string, folders: PictureFolders): Promise<string> {
  const { text, restore } = hideData(markdown.replaceAll('\0', ''));
  const { html, pictures } = text.length > LONGEST_HERE ? await convertLong(text) : toPageHtml(text);
  const written = await Promise.all(
    pictures.map(async (picture) => {
      const address = await keepPicture(restore(picture.src), folders).catch(() => undefined);
      if (!address) folders.onMissing?.(basename(decodeAddress(picture.src)));
      return address
        ? `<img src="${escapeHtml(address)}" alt="${escapeHtml(picture.alt)}">`
        : nameImage(picture);
    }),
  );
  return restore(html).replace(PLACE, (_place, number) => written[Number(number)]!);
}

async function convertLong(markdown: string): Promise<PageHtml> {
  try {
    return await callDocumentWorker((call) => call('toPageHtml', markdown));
  } catch {
    // Nothing of a text that is too much for any reader is lost.
    return { html: preformatted(markdown), pictures: [] };
  }
}

/** Answers the address by which a page shows it. Pictures of the same content share one file. */
async function keepPicture(src: string, folders: PictureFolders) {
  const picture = await toShownPicture(await readPicture(src, folders));
  if (!picture) return undefined;
  const { bytes, ending } = picture;
  const hash = createHash('sha256').update(bytes).digest('hex').slice(0, 32);
  const path = `images/imported_${hash}.${ending}`;
  const target = resolveWithinRoot(folders.profileDir, `files/${path}`);
  if (!target.ok) return undefined;
  if (!(await exists(target.path))) await writeFileAtomic(target.path, bytes);
  return `/api/fs/raw?filePath=${encodeURIComponent(path)}&projectId=profile`;
}

async function readPicture(src: string, { root, pageFolder, findPicture }: PictureFolders): Promise<Buffer> {
  const [data] = DATA.exec(src) ?? [];
  if (data) return Buffer.from(src.slice(data.length), 'base64');
  const name = decodeAddress(src);
  const file = resolveWithinRoot(root, join(pageFolder, name));
  const found = file.ok && (await exists(file.path)) ? file.path : findPicture?.(basename(name));
  if (!found) throw new Error('There is no such picture');
  return readFile(found);
}

/** As every browser shows it; undefined for what is no picture, whatever its name says. */
async function toShownPicture(bytes: Buffer): Promise<{ bytes: Buffer; ending: string } | undefined> {
  const type = findPictureType(bytes);
  if (type === 'image/heic' || type === 'image/tiff') {
    return { bytes: await createHeicConverter().convert(bytes), ending: 'jpg' };
  }
  return type && { bytes, ending: pictureEnding(type) };
}
