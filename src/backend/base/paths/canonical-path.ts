import { lstatSync, realpathSync, statSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path';
import { isSameName, toNameForm } from '#shared/texts/same-name.js';
import { type PathFailure, pathFailure } from './path-names.js';

type CanonicalTarget = { ok: true; path: string; canonicalRoot: string };

/**
 * Follows every link on the way from `root` to `segments` and proves that the target stays inside. The target need
 * not exist: what is missing hangs on its closest existing folder. Both are judged as the disk is at this moment.
 */
export function canonicalizeWithinRoot(root: string, segments: string[]): CanonicalTarget | PathFailure {
  const target = findTarget(root, segments);
  if (!isWithinRoot(root, target)) return pathFailure('path_escape', 'Path escapes the containment root');

  const canonicalRoot = canonicalPath(root);
  if (!canonicalRoot) {
    return pathFailure('root_unavailable', 'The containment root does not exist or cannot be resolved');
  }
  const closest = closestExistingAncestor(target, root);
  if (!closest.ok) return closest;

  const canonicalAncestor = canonicalPath(closest.ancestor);
  if (!canonicalAncestor) {
    return pathFailure('canonicalization_failed', 'The closest existing ancestor could not be resolved');
  }
  if (!isWithinRoot(canonicalRoot, canonicalAncestor)) return canonicalEscape();

  if (closest.missing.length > 0) {
    const isDirectory = probe(() => statSync(canonicalAncestor).isDirectory());
    if (isDirectory === null) {
      return pathFailure('canonicalization_failed', 'The closest existing ancestor could not be verified');
    }
    if (!isDirectory) {
      return pathFailure(
        'ancestor_not_directory',
        'A missing target descendant has a non-directory ancestor',
      );
    }
  }
  const path = join(canonicalAncestor, ...closest.missing);
  return isWithinRoot(canonicalRoot, path) ? { ok: true, path, canonicalRoot } : canonicalEscape();
}

/** Both paths absolute; the root itself counts as inside. */
export function isWithinRoot(root: string, candidate: string): boolean {
  const path = relative(root, candidate);
  return path !== '..' && !path.startsWith(`..${sep}`) && !isAbsolute(path);
}

/** Windows and macOS may report the same file in another letter case, and macOS its accents in another form. */
export function pathEqual(left: string, right: string): boolean {
  const ignoresCase = process.platform === 'win32' || process.platform === 'darwin';
  return ignoresCase ? isSameName(left, right) : left === right;
}

/** Where names have come from a Mac's disk, those that are typed lead to the same files. */
function findTarget(root: string, segments: string[]): string {
  const usual = join(root, ...segments);
  if (isPlain(segments)) return usual;
  return segments.reduce((folder, name) => {
    const forms = [name, toNameForm(name), name.normalize('NFD')].map((form) => join(folder, form));
    return forms.find((path) => probe(() => lstatSync(path))) ?? forms[0]!;
  }, root);
}

function isPlain(segments: string[]): boolean {
  return segments.every((name) => toNameForm(name) === name.normalize('NFD'));
}

function closestExistingAncestor(
  target: string,
  root: string,
): { ok: true; ancestor: string; missing: string[] } | PathFailure {
  const missing: string[] = [];
  for (let ancestor = target; ; ancestor = dirname(ancestor)) {
    try {
      // Not `stat`: a dangling link exists, and writing through it would create its target elsewhere.
      lstatSync(ancestor);
      return { ok: true, ancestor, missing };
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      if (code !== 'ENOENT' && code !== 'ENOTDIR') {
        return pathFailure('canonicalization_failed', 'Unable to inspect the target path safely');
      }
    }
    if (pathEqual(ancestor, root)) {
      return pathFailure('root_unavailable', 'The containment root does not exist');
    }
    const parent = dirname(ancestor);
    if (parent === ancestor || !isWithinRoot(root, parent)) {
      return pathFailure('canonicalization_failed', 'No existing ancestor could be proven within the root');
    }
    missing.unshift(basename(ancestor));
  }
}

/** Like Node's own `realpath`, also on drives that do not tell Windows of their files. */
export async function findRealPath(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const found = canonicalFromParent(path);
    if (!found) throw error;
    return found;
  }
}

/** Null where nothing lies, or nobody can tell where a link leads. */
export function canonicalPath(path: string): string | null {
  return probe(() => realpathSync.native(path)) ?? canonicalFromParent(path);
}

/** On Windows, drives in memory and those of encryption programs do not tell where their files lie. */
function canonicalFromParent(path: string): string | null {
  if (process.platform !== 'win32' || (probe(() => lstatSync(path))?.isSymbolicLink() ?? true)) return null;
  const parent = dirname(path);
  if (parent === path) return path;
  const folder = canonicalPath(parent);
  return folder && join(folder, basename(path));
}

function canonicalEscape(): PathFailure {
  return pathFailure('canonical_escape', 'The canonical target escapes the containment root');
}

function probe<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}
