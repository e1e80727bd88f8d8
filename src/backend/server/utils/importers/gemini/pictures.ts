import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, posix } from 'node:path';
import type { SourceFile } from '../../../../base/archives/file-source.js';
import { resolveWithinRoot } from '../../../../base/paths/containment.js';
import { copyOnce } from '../chatgpt/image-files.js';
import type { GeminiActivityEntry } from './activity-entry.js';

/** The folder that pictures lie in, with all files of the export that it belongs to. */
type PictureFolder = { path: string; files: readonly SourceFile[] };

/** Which pictures the memories of a prompt and of its answer show. */
export function findPictures({ userMessage, images, attachedImages, previewImage }: GeminiActivityEntry) {
  const isShownWithPrompt = userMessage.includes('[Image') || previewImage !== undefined;
  return {
    prompt: isShownWithPrompt ? images : attachedImages,
    answer: userMessage ? images.filter((name) => name === previewImage) : images,
  };
}

/** Copies pictures into the profile, where the canvas finds them by their names. Answers how many are there. */
export async function copyPictures(
  names: Iterable<string>,
  { path, files }: PictureFolder,
  profileRoot: string,
): Promise<number> {
  const filesByPath = new Map(files.map((file) => [file.path, file]));
  let copied = 0;
  for (const name of names) {
    // One picture less must not end the import.
    if (await copyPicture(name).catch(() => false)) copied += 1;
  }
  return copied;

  async function copyPicture(name: string): Promise<boolean> {
    const target = resolveWithinRoot(profileRoot, `imported-media/gemini/${name}`);
    if (!target.ok) return false;
    const file = filesByPath.get(posix.join(path, name));
    if (!file) return existsSync(target.path);
    await mkdir(dirname(target.path), { recursive: true });
    return copyOnce(file, target.path);
  }
}
