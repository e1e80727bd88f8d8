import { readdir } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { extractArchive } from '#base/archives/extract-archive.js';
import { copySourceFile, type FileSource, type SourceFile } from '#base/archives/file-source.js';
import { openArchive } from '#base/archives/open-archive.js';
import { rm } from '#base/files/rename-and-remove.js';
import { temporaryName } from '#base/files/write-atomic.js';
import { errorMessage } from '#shared/values/unknown-values.js';

const CONVERSATIONS_ARCHIVE = /^conversations.{0,200}-chatgpt-.{0,200}\.zip$/i;
const INNER_ARCHIVE = /^(conversations|files)_.*\.zip$/i;

/** Unpacks the archives of conversations in an unpacked export, each into a folder beside it, unless an earlier run has. */
export async function unpackConversations(exportFolder: string): Promise<void> {
  for (const place of ['.', 'User Online Activity', 'Conversations']) {
    const folder = join(exportFolder, place);
    const names = await readdir(folder).catch((): string[] => []);
    for (const name of names.filter((entry) => CONVERSATIONS_ARCHIVE.test(entry))) {
      const target = withoutEnding(name);
      if (names.includes(target)) continue;
      // An archive that cannot be unpacked is opened in its place, which also tells what is wrong with it.
      await extractArchive(join(folder, name), join(folder, target)).catch(() => {});
    }
  }
}

/** The files of those archives in an export that lie there packed only. */
export async function openInnerArchives(files: readonly SourceFile[], profileRoot: string) {
  const opened: FileSource[] = [];
  const copies: string[] = [];
  const found: SourceFile[] = [];
  const errors: string[] = [];

  for (const archive of files.filter(({ path }) => INNER_ARCHIVE.test(posix.basename(path)))) {
    const folder = `${withoutEnding(archive.path)}/`;
    if (files.some(({ path }) => path.startsWith(folder))) continue;
    try {
      const source = await openArchive(archive.location ?? (await copyOut(archive)));
      opened.push(source);
      found.push(...source.files.map((file) => ({ ...file, path: folder + file.path })));
    } catch (error) {
      errors.push(`Failed to open ${posix.basename(archive.path)}: ${errorMessage(error)}`);
    }
  }

  /** An archive is read from its end, so one inside another needs a place of its own. A crash leaves it to the next start. */
  async function copyOut(archive: SourceFile): Promise<string> {
    const copy = temporaryName(join(profileRoot, 'archive'));
    copies.push(copy);
    await copySourceFile(archive, copy);
    return copy;
  }

  async function close(): Promise<void> {
    for (const source of opened) source.close();
    for (const copy of copies) await rm(copy, { force: true }).catch(() => {});
  }

  return { files: found, errors, close };
}

function withoutEnding(name: string): string {
  return name.slice(0, -'.zip'.length);
}
