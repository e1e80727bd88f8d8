import { ApiError, getJson } from '#lib/server/api.js';
import type { FolderListing } from '#shared/projects/files.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { randomId } from '#shared/values/random-id.js';

/** Paths that were given out here, though their files may not be written yet. */
const givenPaths = new Set<string>();

/**
 * A path in the project's workspace at which no file would be overwritten: "notes-2.md" when there is a "notes.md". Names
 * from other systems, such as "What?.md", become such that every system can store them.
 */
export async function findFreeFilePath(filePath: string, projectId: string): Promise<string> {
  const folderEnd = filePath.lastIndexOf('/') + 1;
  const folder = filePath.slice(0, folderEnd);
  const [, name = '', extension = ''] =
    /^(.+?)(\.[^.]+)?$/.exec(toPortableFileName(filePath.slice(folderEnd))) ?? [];
  let taken: Set<string>;
  try {
    taken = await listNames(folder.slice(0, -1) || '.', projectId);
  } catch {
    // Only a name that nobody else would choose is free for sure.
    return `${folder}${name}-${randomId(6)}${extension}`;
  }
  for (let number = 1; ; number++) {
    const fileName = `${name}${number > 1 ? `-${number}` : ''}${extension}`;
    // The server turns such photos into JPEG files.
    const storedName = fileName.toLowerCase().replace(/\.(?:hei[cf]|tiff?)$/, '.jpg');
    const key = `${projectId}/${folder.toLowerCase()}${storedName}`;
    if (taken.has(storedName) || givenPaths.has(key)) continue;
    givenPaths.add(key);
    return folder + fileName;
  }
}

/** In lower case and one Unicode form, as many file systems do not tell "Notes.md" from "notes.md". */
async function listNames(folder: string, projectId: string): Promise<Set<string>> {
  const query = new URLSearchParams({ path: folder, projectId });
  try {
    const { items } = await getJson<FolderListing>(`/api/fs/list?${query}`);
    // An entry reads "notes.md (File, 12 bytes, Modified: …)".
    return new Set(items.map((item) => toNameForm(item.replace(/ \((?!.* \().*$/, '')).toLowerCase()));
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return new Set();
    throw error;
  }
}
