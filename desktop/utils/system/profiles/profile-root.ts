import { dirname, join } from 'node:path';
import { validatePathId } from '#base/paths/path-policy.js';

type Paths = { memoryPath?: string };

/** The folder in which the active profile's features keep their lists: the parent of its memories. */
export function requireProfileRoot({ memoryPath }: Paths): string {
  if (!memoryPath) throw new Error('resolvedPaths.memoryPath required');
  return dirname(memoryPath);
}

/** The same folder, or that of the profile that a request names. Null when there is none. */
export function findProfileRoot(
  profileId: unknown,
  { memoryPath }: Paths,
  profilesRoot: string,
): string | null {
  if (profileId === undefined || profileId === null || profileId === '') {
    return memoryPath ? dirname(memoryPath) : null;
  }
  const id = validatePathId(profileId);
  return id.ok ? join(profilesRoot, id.value) : null;
}
