import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { type PathResult, revalidateWithinRoot } from '#base/paths/path-policy.js';
import type { RouteContext } from '../../../server/route-context.js';
import { DocxImageError } from '../../writing/export-images/image-error.js';
import { contentTypeOf } from '../../writing/export-images/internal-source.js';
import type { StoragePathResolver } from './storage-paths.js';

type ReadInternalImage = RouteContext['resolveInternalImage'];

/** Opens images of the profile's storage for documents, straight from the disk. */
export function createInternalImageReader({ resolveStoragePath }: StoragePathResolver): ReadInternalImage {
  return async function resolveInternalImage({ filePath, projectId }, { signal } = {}) {
    const proof = await resolveStoragePath(projectId, filePath, { allowMedia: true });
    const path = requirePath(proof, 'Internal image could not be resolved');
    const file = await stat(path).catch(() => null);
    if (!file?.isFile()) throw new DocxImageError('IMAGE_NOT_FOUND', 'Internal image was not found');
    // Of the file itself, where a link led to it.
    const contentType = contentTypeOf(path);
    if (!contentType) {
      throw new DocxImageError('IMAGE_TYPE_FORBIDDEN', 'Internal image type is not supported');
    }
    const currentPath = requirePath(revalidateWithinRoot(proof), 'Internal image path changed');
    return { stream: createReadStream(currentPath, { signal }), contentLength: file.size, contentType };
  };
}

function requirePath(proof: PathResult, message: string): string {
  if (!proof.ok) throw new DocxImageError('IMAGE_NOT_FOUND', message);
  return proof.path;
}
