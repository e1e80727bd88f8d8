/*
 * Answers with one line of text per entry of a folder. The handler resolves the folder, reads its
 * names and then describes the entries side by side, with a failing entry marked in its own line
 * instead of ending the request.
 */
import { readdir, stat } from 'node:fs/promises';
import { Router } from 'express';
import { isMissing } from '#base/files/json-file.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { FolderListing } from '#shared/projects/files.js';
import { localMinute } from '#shared/values/local-day.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { StoragePathResolver } from '../../utils/system/storage/storage-paths.js';

type ListContext = StoragePathResolver & Pick<RouteContext, 'resolvedPaths'>;

/** Lists a folder of a storage or, without a `projectId`, of the code folder that the user chose. */
export function createListRoute({ resolveStoragePath, resolvedPaths }: ListContext) {
  return Router().get('/fs/list', async (req, res) => {
    const { path: asked, projectId } = req.query;
    const path = asked || '.';
    // The root is allowed only when asked for as `.`, which an absent or empty `path` becomes.
    const allowRoot = path === '.';
    const folder = requireSafe(
      projectId
        ? await resolveStoragePath(projectId, path, { allowRoot })
        : resolveWithinRoot(resolvedPaths.codebasePath, path, { allowRoot }),
    );
    const names = await listNames(folder.path);
    const items = await Promise.all(names.map((name) => describeEntry(folder.path, name)));
    res.json({ items } satisfies FolderListing);
  });
}

/**
 * Turns the two expected failures into answers, 404 for a missing folder and 400 for a file; any
 * other error is passed on unchanged.
 */
async function listNames(folder: string): Promise<string[]> {
  try {
    return await readdir(folder);
  } catch (error) {
    if (isMissing(error)) throw new Refusal(404, `Directory not found: ${folder}`);
    const isFile = (error as NodeJS.ErrnoException).code === 'ENOTDIR';
    throw isFile ? new Refusal(400, `Path is not a directory: ${folder}`) : error;
  }
}

/** Entries that the path policy refuses are named, since the user sees them elsewhere too, but nothing is told of them. */
async function describeEntry(folder: string, name: string): Promise<string> {
  // This check must come before `stat`, which follows links and would tell the size of a file
  // outside.
  const entry = resolveWithinRoot(folder, name);
  // An entry deleted since the folder was read gives null here, instead of failing the whole list.
  const stats = entry.ok ? await stat(entry.path).catch(() => null) : null;
  if (!stats) return `${name} (Error accessing)`;
  const kind = stats.isDirectory() ? 'Directory' : 'File';
  const size = stats.isFile() ? `, ${stats.size} bytes` : '';
  return `${name} (${kind}${size}, Modified: ${localMinute(stats.mtime)})`;
}
