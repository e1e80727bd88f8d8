import { isAbsolute, join, relative } from 'node:path';
import { canonicalPath, isWithinRoot } from '#base/paths/canonical-path.js';

/** On any system: a profile may have been moved here from another one. */
const ABSOLUTE_PATH = /^(?:[A-Za-z]:[/\\]|\/)/;

/**
 * Graphs of early versions hold absolute paths. One that leads strictly inside the root becomes relative to it, also from
 * where the profile was before it was moved or restored; everything else is answered as it came, for the path policy to
 * judge.
 */
export function relativizeLegacyAbsolute(root: string, profileDir: string, filePath: unknown): unknown {
  if (typeof filePath !== 'string' || !ABSOLUTE_PATH.test(filePath)) return filePath;
  const canonical = canonicalPath(filePath) ?? filePath;
  const isOwn = isAbsolute(canonical) && isWithinRoot(profileDir, canonical);
  const places = isOwn ? [canonical] : findInProfile(profileDir, filePath);
  const place = places.find((path) => isWithinRoot(root, path));
  return (place && relative(root, place)) || filePath;
}

/** What follows the folder of a profile, below the present one. Other folders may be called "users" too. */
function findInProfile(profileDir: string, filePath: string): string[] {
  const names = filePath.split(/[/\\]/);
  return names.flatMap((name, index) =>
    name === 'users' && index + 2 < names.length ? join(profileDir, ...names.slice(index + 2)) : [],
  );
}
