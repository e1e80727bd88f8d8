import { statSync } from 'node:fs';

/** For files among many others, which one that cannot be examined must not hide; `lstatSync` does not follow links. */
export function findStats(path: string, read = statSync) {
  try {
    return read(path, { throwIfNoEntry: false });
  } catch {
    return undefined;
  }
}
