/*
 * Lists, reads, writes, moves, copies and deletes files on behalf of a model. Paths given by a
 * caller go through `resolveSafePath` with the intended action before the disk is touched, and
 * only the answered path is used. Content is written through `replaceFile`, within the file's turn
 * in a queue shared with the edit operations. Reading and listing work without a project, while
 * the operations that take a path from a model and change something require one.
 */
import { copyFile as copy, mkdir, readdir, readFile, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { canonicalizeWithinRoot } from '#base/paths/canonical-path.js';
import { localMinute } from '#shared/values/local-day.js';
import { isExcludedPath } from './excluded-paths.js';
import { namesBelow, type ResolveSafePath } from './resolve-safe-path.js';

export type ProjectId = string | null | undefined;

/**
 * `log` is given paths, sizes and counts here, never the content of a file.
 */
export type FileOperationsOptions = {
  resolveSafePath: ResolveSafePath;
  projectsPath: string;
  log: (...values: unknown[]) => void;
};

/**
 * Both limits are inclusive: a text of exactly 1,048,576 bytes is still read.
 */
const MAX_TEXT_BYTES = 1024 * 1024;
const MAX_BINARY_BYTES = 10 * 1024 * 1024;

/** What a model may do with whole files. Paths are relative to the project's workspace, else to the first read-only root. */
export function createFileOperations({ resolveSafePath, projectsPath, log }: FileOperationsOptions) {
  /** A line for each entry. */
  async function listFiles(folderPath = '.', projectId?: ProjectId): Promise<string[]> {
    const folder = await resolveSafePath(folderPath, 'list', projectId);
    if (!(await stat(folder)).isDirectory()) throw new Error(`Path is not a directory: ${folderPath}`);
    const names = await readdir(folder);
    log('[FS_UTILS] listFiles', { projectId, folder, count: names.length });
    // This message is for a folder without any entries. One that holds only excluded names answers
    // an empty list.
    if (names.length === 0) return [`Directory '${basename(folder)}' is empty.`];
    const allowed = names.filter((name) => !isExcludedPath(`${folder}/${name}`));
    // The lines keep the order of the names. One bad entry cannot fail the whole listing, because
    // `describeEntry` catches its own errors.
    return Promise.all(allowed.map((name) => describeEntry(folder, name)));
  }

  async function readFileContent(filePath: string, projectId?: ProjectId): Promise<string> {
    // Decoding replaces bytes that are not valid UTF-8, so this text must not serve as the basis
    // for rewriting a file.
    return (await readText(filePath, projectId)).toString('utf8');
  }

  /** In Base64. */
  async function readFileContentBinary(filePath: string, projectId?: ProjectId): Promise<string> {
    const tooLarge = 'Binary file is too large to read (max 10MB)';
    return (await readBytes(filePath, projectId, MAX_BINARY_BYTES, tooLarge)).toString('base64');
  }

  // Answers the raw bytes, because the edit operations have to check the encoding before they
  // decode.
  function readText(filePath: string, projectId: ProjectId): Promise<Buffer> {
    return readBytes(filePath, projectId, MAX_TEXT_BYTES, 'File is too large to read (max 1MB)');
  }

  async function readBytes(filePath: string, projectId: ProjectId, maxBytes: number, tooLarge: string) {
    if (typeof filePath !== 'string' || !filePath) {
      throw new Error('Invalid filePath: must be a non-empty string.');
    }
    const path = await resolveSafePath(filePath, 'read', projectId);
    const stats = await stat(path);
    if (!stats.isFile()) throw new Error(`Path is not a file: ${filePath}`);
    // The size is checked before reading, so that a huge file never gets into memory.
    if (stats.size > maxBytes) throw new Error(`${tooLarge}: ${filePath}`);
    log('[FS_UTILS] read', { projectId, path, bytes: stats.size });
    return readFile(path);
  }

  async function createDirectoryRecursive(folderPath: string, projectId: ProjectId): Promise<string> {
    requireProject(projectId, 'create directory');
    const folder = await resolveSafePath(folderPath, 'mkdir', projectId);
    log('[FS_UTILS] createDirectoryRecursive', { projectId, folder });
    // With `recursive`, missing parents are created and an existing folder is no error.
    await mkdir(folder, { recursive: true });
    return folder;
  }

  async function writeFileContent(filePath: string, text: string, projectId: ProjectId): Promise<void> {
    requireProject(projectId, 'write file');
    const path = await resolveSafePath(filePath, 'write', projectId);
    // The absolute path is the key of the queue, as in the edit operations. This keeps a write
    // from landing between the read and the write of an edit to the same path, where it would be
    // lost.
    await fileQueue.run(resolve(path), () => replaceFile(path, text));
  }

  /** For who has the file's turn in the queue already. */
  async function replaceFile(path: string, text: string): Promise<void> {
    log('[FS_UTILS] write', { path, bytes: Buffer.byteLength(text) });
    // A script stays executable, although the file is replaced as a whole.
    const stats = await stat(path).catch(() => null);
    // The mask keeps the permission bits and drops the file type: 0o100755 becomes 0o755. A new
    // file has no mode to carry over.
    await writeFileAtomic(path, text, stats ? { mode: stats.mode & 0o777 } : {});
  }

  /** Takes a path that `resolveSafePath` has answered for writing. A missing one is no error. */
  async function deleteFileOrDirectory(path: string): Promise<void> {
    const names = namesBelow(projectsPath, path);
    // Only the folders above the last name are resolved. The last name is appended as it stands,
    // so that a link there is not exchanged for what it points to.
    const parent = names && canonicalizeWithinRoot(resolve(projectsPath), names.slice(0, -1));
    // An empty list of names would mean the projects folder itself, which must not be deleted
    // either.
    if (!names?.length || !parent?.ok) {
      throw new Error(`Access denied: Path '${path}' is outside the projects folder.`);
    }
    const target = join(parent.path, names.at(-1)!);
    log('[FS_UTILS] deleteFileOrDirectory', { target });
    const stats = await stat(target).catch((error) => {
      // Only absence counts as nothing to do; a lack of permission, for instance, is passed on.
      if (isMissing(error)) return null;
      throw error;
    });
    // Anything that is neither a folder nor a regular file is left in place.
    if (stats?.isDirectory() || stats?.isFile()) await rm(target, { recursive: true });
  }

  async function moveFile(sourcePath: string, destinationPath: string, projectId: ProjectId): Promise<void> {
    requireProject(projectId, 'move file');
    // The source is resolved for writing, since moving takes it away from its place. `copyFile`
    // asks only for reading.
    const source = await resolveSafePath(sourcePath, 'write', projectId);
    const destination = await resolveSafePath(destinationPath, 'write', projectId);
    log('[FS_UTILS] moveFile', { projectId, source, destination });
    // Both paths have been accepted by now, so a refused one leaves no new folders behind.
    await mkdir(dirname(destination), { recursive: true });
    await rename(source, destination);
  }

  async function copyFile(sourcePath: string, destinationPath: string, projectId: ProjectId): Promise<void> {
    requireProject(projectId, 'copy file');
    const source = await resolveSafePath(sourcePath, 'read', projectId);
    const destination = await resolveSafePath(destinationPath, 'write', projectId);
    log('[FS_UTILS] copyFile', { projectId, source, destination });
    await mkdir(dirname(destination), { recursive: true });
    // An existing file at the destination is overwritten.
    await copy(source, destination);
  }

  async function deleteFile(filePath: string, projectId: ProjectId): Promise<void> {
    requireProject(projectId, 'delete file');
    const path = await resolveSafePath(filePath, 'write', projectId);
    // Refuses folders, and a missing file is an error here because `stat` rejects, unlike in
    // `deleteFileOrDirectory`.
    if (!(await stat(path)).isFile()) throw new Error(`Path is not a file: ${filePath}`);
    log('[FS_UTILS] deleteFile', { projectId, path });
    await rm(path);
  }

  // `readText` and `replaceFile` are handed out for the edit operations. Whoever calls
  // `replaceFile` must already hold the file's turn, as it does not queue by itself.
  return {
    listFiles,
    readFileContent,
    readFileContentBinary,
    createDirectoryRecursive,
    writeFileContent,
    deleteFileOrDirectory,
    moveFile,
    copyFile,
    deleteFile,
    readText,
    replaceFile,
  };
}

/**
 * Called before any path is resolved, so that a call without a project has no effect. An empty id
 * counts as none.
 */
export function requireProject(projectId: ProjectId, action: string): void {
  if (!projectId) throw new Error(`Cannot ${action}: currentProjectId is required.`);
}

async function describeEntry(folder: string, name: string): Promise<string> {
  try {
    const stats = await stat(join(folder, name));
    const size = stats.isFile() ? `, ${stats.size} bytes` : '';
    // Whatever is not a folder is shown as a file, but only regular files get a size.
    const kind = stats.isDirectory() ? 'Directory' : 'File';
    return `${name} (${kind}${size}, Modified: ${localMinute(stats.mtime)})`;
  } catch {
    return `${name} (Error accessing)`;
  }
}
