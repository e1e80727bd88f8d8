import { extname } from 'node:path';
import { validatePathId, validatePathSegment } from '#base/paths/path-policy.js';

/** An image in the profile's own storage. */
export type InternalImageRef = { filePath: string; projectId: string };

const ADDRESS =
  /^\/api\/fs\/raw\?(?:filePath=(?<filePath>[^&#]+)&projectId=(?<projectId>[^&#]+)|projectId=(?<projectId2>[^&#]+)&filePath=(?<filePath2>[^&#]+))$/;
const MAX_ADDRESS_LENGTH = 4096;
const MAX_PATH_LENGTH = 2048;

const CONTENT_TYPES = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.bmp', 'image/bmp'],
  ['.webp', 'image/webp'],
  ['.svg', 'image/svg+xml'],
  ['.avif', 'image/avif'],
  ['.heic', 'image/heic'],
  ['.heif', 'image/heic'],
  ['.tif', 'image/tiff'],
  ['.tiff', 'image/tiff'],
]);

export function contentTypeOf(path: string): string | undefined {
  return CONTENT_TYPES.get(extname(path).toLowerCase());
}

/** Reads the one form of address that the editor writes. Whatever differs from it was made by somebody else. */
export function parseInternalImageSource(source: string): InternalImageRef | null {
  if (source.length > MAX_ADDRESS_LENGTH) return null;
  const { filePath, filePath2, projectId, projectId2 } = ADDRESS.exec(source)?.groups ?? {};
  const image = {
    filePath: decodeExactly(filePath ?? filePath2),
    projectId: decodeExactly(projectId ?? projectId2),
  };
  const isValid =
    image.filePath.length <= MAX_PATH_LENGTH &&
    image.filePath.split('/').every((segment) => validatePathSegment(segment).ok) &&
    contentTypeOf(image.filePath) !== undefined &&
    validatePathId(image.projectId).ok;
  return isValid ? image : null;
}

/** Empty unless the value is encoded just as `encodeURIComponent` does it. */
function decodeExactly(value = ''): string {
  try {
    const decoded = decodeURIComponent(value);
    return encodeURIComponent(decoded) === value ? decoded : '';
  } catch {
    return '';
  }
}
