import { existsSync } from 'node:fs';
import type { PathProof } from '#base/paths/path-policy.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { StoragePathOptions, StoragePathResolver } from '../../utils/system/storage/storage-paths.js';

export type FindFile = ReturnType<typeof createFileFinder>;

/** Finds the file that a request names. One that is missing or outside its storage ends the request. */
export function createFileFinder(resolveStoragePath: StoragePathResolver['resolveStoragePath']) {
  return async function findFile(
    request: unknown,
    options: StoragePathOptions & { describeMissing?: (filePath: string) => string } = {},
  ): Promise<PathProof> {
    const { describeMissing = (filePath) => `File not found: ${filePath}`, ...pathOptions } = options;
    const { filePath, projectId } = readFileRequest(request);
    const file = requireSafe(await resolveStoragePath(projectId, filePath, pathOptions));
    if (!existsSync(file.path)) throw new Refusal(404, describeMissing(String(filePath)));
    return file;
  };
}

/** The fields of a request's body or query. */
export function readFileRequest(request: unknown): JsonRecord {
  const fields = recordOf(request);
  if (!fields.filePath) throw new Refusal(400, 'filePath is required');
  return fields;
}
