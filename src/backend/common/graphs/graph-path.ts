import { isAbsolute, join, normalize, resolve, sep, win32 } from 'node:path';
import { canonicalizeWithinRoot, pathEqual } from '#base/paths/canonical-path.js';
import { type PathFailure, pathFailure } from '#base/paths/path-names.js';

/** Proof that a path lay inside its root; only `resolveCanonicalPath` issues one that can be checked again. */
export type CanonicalPath = { readonly ok: true; readonly path: string };
type CanonicalPathResult = CanonicalPath | PathFailure;

/** What is said of a folder of the store where the policy for paths from outside says more. */
const STORAGE_MESSAGES: ReadonlyMap<string, string> = new Map([
  ['The containment root does not exist or cannot be resolved', 'The containment root cannot be resolved'],
  ['The closest existing ancestor could not be resolved', 'The target ancestor cannot be resolved'],
]);

const issuedProofs = new WeakMap<CanonicalPathResult, { root: string; relativePath: string }>();

/**
 * Proves that a relative path stays inside `root`. Unlike the policy for paths from outside it folds an inner "..",
 * and it refuses every link below the root, since a graph behind a link would be moved or replaced elsewhere.
 */
export function resolveCanonicalPath(root: string, relativePath: string): CanonicalPathResult {
  if (!isAbsolute(root)) return pathFailure('invalid_root', 'Containment root must be absolute');
  if (!isSafeRelativePath(relativePath)) {
    return pathFailure('invalid_path', 'A safe relative path is required');
  }
  const normalized = normalize(relativePath);
  const segments = normalized === '.' ? [] : normalized.split(sep);
  if (segments.some((segment) => segment === '' || segment === '.' || segment === '..')) {
    return pathFailure('path_escape', 'Path traversal is not allowed');
  }
  if (segments.length === 0) {
    return pathFailure('root_not_allowed', 'The root itself requires explicit authorization');
  }
  const target = canonicalizeWithinRoot(resolve(root), segments);
  if (!target.ok) {
    const { code, message } = target.error;
    return pathFailure(code, STORAGE_MESSAGES.get(message) ?? message);
  }
  if (!pathEqual(target.path, join(target.canonicalRoot, ...segments))) {
    return pathFailure(
      'filesystem_link_not_allowed',
      'Filesystem links are not allowed in this storage path',
    );
  }
  const proof = Object.freeze({ ok: true, path: target.path } as const);
  issuedProofs.set(proof, { root, relativePath });
  return proof;
}

/** Call it right before each use of the path: a link may have been put in its way since it was resolved. */
export function revalidateCanonicalPath(proof: CanonicalPathResult): CanonicalPathResult {
  const resolution = issuedProofs.get(proof);
  if (!resolution || !proof.ok) {
    return pathFailure('invalid_proof', 'A previously issued canonical path proof is required');
  }
  const current = resolveCanonicalPath(resolution.root, resolution.relativePath);
  if (current.ok && !pathEqual(current.path, proof.path)) {
    return pathFailure('target_changed', 'Filesystem topology changed after path resolution');
  }
  return current;
}

export function requireCanonicalPath(result: CanonicalPathResult): CanonicalPath {
  if (!result.ok) throw new Error(`${result.error.code}: ${result.error.message}`);
  return result;
}

function isSafeRelativePath(path: unknown): boolean {
  return (
    typeof path === 'string' &&
    path !== '' &&
    !isAbsolute(path) &&
    !win32.isAbsolute(path) &&
    !/^[A-Za-z]:/.test(path)
  );
}
