import { join, posix } from 'node:path';
import type { SourceFile } from '#base/archives/file-source.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { IMPORTED_PICTURES } from '#store/pictures/picture-folders.js';
import { copyOnce } from '../copy-pictures.js';

/** A copy in the profile: the links in the archive may no longer work. */
export type StagedMedium = { filename: string; localPath: string };

export function findTweetMedia(profileDir: string): string {
  return join(profileDir, IMPORTED_PICTURES, 'twitter');
}

/** Copies a tweet's pictures and videos into the folder. One that cannot be copied is left out. */
export async function stageMedia(files: readonly SourceFile[], folder: string): Promise<StagedMedium[]> {
  const staged: StagedMedium[] = [];
  for (const file of files) {
    const filename = posix.basename(file.path);
    const localPath = join(folder, filename);
    if (await copyOnce(file, localPath).catch(() => false)) staged.push({ filename, localPath });
  }
  return staged;
}

export function describeMedia(tweet: JsonRecord, staged: readonly StagedMedium[]) {
  const media = listMedia(tweet);
  if (media.length === 0) return staged.map(({ localPath }) => describeMedium({}, localPath));
  return media.map((medium) => describeMedium(medium, findCopy(medium, staged)));
}

/** The first list has all pictures, the second only the first one. */
function listMedia({ extended_entities, entities }: JsonRecord): JsonRecord[] {
  const all = listOf(recordOf(extended_entities).media).filter(isRecord);
  return all.length > 0 ? all : listOf(recordOf(entities).media).filter(isRecord);
}

function describeMedium(medium: JsonRecord, localPath: string | null) {
  const { w, h } = recordOf(recordOf(medium.sizes).large);
  return {
    mediaKey: medium.id_str ?? null,
    type: medium.type || 'photo',
    url: medium.media_url_https || medium.media_url || null,
    localPath,
    width: w ?? null,
    height: h ?? null,
    altText: medium.ext_alt_text ?? null,
  };
}

/** Files are named by the tweet's id and the end of the medium's address, in some archives by the medium's id. */
function findCopy(medium: JsonRecord, staged: readonly StagedMedium[]): string | null {
  const id = textOf(medium.id_str);
  if (!id) return staged[0]?.localPath ?? null;
  const variants = listOf(recordOf(medium.video_info).variants).map((variant) => recordOf(variant).url);
  const names = [medium.media_url_https, medium.media_url, ...variants].map(lastPart).filter(Boolean);
  const copy = staged.find(
    ({ filename }) => filename.includes(id) || names.some((name) => filename.endsWith(`-${name}`)),
  );
  return copy?.localPath ?? null;
}

function lastPart(address: unknown): string {
  return posix.basename(textOf(address).replace(/[?#].*$/s, ''));
}
