import { createHash } from 'node:crypto';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { PieceManifest } from './piece-manifest.js';

/** Named in every stored piece; one that names it already is credited. */
const GALLERY_HOST = 'gallery.kestrelbay.example';

const MAX_NAME_LENGTH = 48;
/** Digits of the page's hash in a slug; more of them where another piece has the shorter one. */
const HASH_LENGTHS = [4, 8, 16, 40] as const;

/** Where a piece lies in a library. */
export function pieceDir(libraryDir: string, slug: string): string {
  return join(libraryDir, 'pieces', slug);
}

export function slugify(title: string | undefined, html: string): string {
  const name = (title ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, MAX_NAME_LENGTH);
  return `${name || 'untitled'}-${hashOf(html).slice(0, HASH_LENGTHS[0])}`;
}

/** Stores a piece with its credit. The answer tells its slug, which is a longer one where another piece has the first. */
export function savePiece(
  libraryDir: string,
  html: string,
  manifest: PieceManifest,
): Promise<{ slug: string }> {
  const { title, model } = manifest;
  const credit = `"${title}" — created by ${model.label} via Kestrelbay · MIT license · ${GALLERY_HOST}`;
  const page = html.includes(GALLERY_HOST) ? html : insertAttribution(html, toComment(credit));
  return fileQueue.run(libraryDir, async () => {
    const slug = await findFreeSlug(libraryDir, manifest.slug, { html, page });
    const folder = pieceDir(libraryDir, slug);
    await writeFileAtomic(join(folder, 'piece.html'), page);
    await writeFileAtomic(join(folder, 'manifest.json'), JSON.stringify({ ...manifest, slug }, null, 2));
    return { slug };
  });
}

/** Null when there is no such piece. */
export async function readPiece(
  libraryDir: string,
  slug: string,
): Promise<{ html: string; manifest: unknown } | null> {
  const folder = pieceDir(libraryDir, slug);
  const html = await readIfPresent(join(folder, 'piece.html'));
  return html === null ? null : { html, manifest: await readManifest(folder) };
}

/** What is stored beside the pieces, newest first. What cannot be read is left out. */
export async function listManifests(libraryDir: string): Promise<JsonRecord[]> {
  // There is no such folder before the first piece.
  const slugs = await readdir(pieceDir(libraryDir, '')).catch(() => []);
  const manifests = await Promise.all(slugs.map((slug) => readManifest(pieceDir(libraryDir, slug))));
  return manifests.filter(isRecord).sort((one, other) => createdAt(other).localeCompare(createdAt(one)));
}

/** Null for a manifest that is missing or damaged: a piece runs without one. */
async function readManifest(folder: string): Promise<unknown> {
  try {
    return parseJson((await readIfPresent(join(folder, 'manifest.json'))) ?? 'null');
  } catch {
    return null;
  }
}

function createdAt({ created }: JsonRecord): string {
  return textOf(created);
}

/** Behind the doctype: before it, some browsers would show the page by the rules of the nineties. */
function insertAttribution(html: string, comment: string): string {
  const doctype = /<!doctype html>/i.exec(html);
  if (!doctype) return `${comment}\n${html}`;
  const end = doctype.index + doctype[0].length;
  return `${html.slice(0, end)}\n${comment}${html.slice(end)}`;
}

/** A title that holds the end of a comment would end this one, and the rest would be part of the page. */
function toComment(text: string): string {
  return `<!-- ${text.replace(/--(?=!?>)/g, '—')} -->`;
}

async function findFreeSlug(
  libraryDir: string,
  slug: string,
  { html, page }: { html: string; page: string },
): Promise<string> {
  const [shortest, ...longer] = HASH_LENGTHS;
  const hash = hashOf(html);
  const slugs = [slug, ...longer.map((length) => slug + hash.slice(shortest, length))];
  for (const each of slugs) {
    const stored = await readIfPresent(join(pieceDir(libraryDir, each), 'piece.html'));
    if (stored === null || stored === page) return each;
  }
  throw new Error(`Every name for the piece ${slug} is taken`);
}

function hashOf(html: string): string {
  return createHash('sha1').update(html).digest('hex');
}
