import { isAbsolute, join, resolve } from 'node:path';
import { toNameForm } from '#shared/texts/same-name.js';
import { canonicalizeWithinRoot, pathEqual } from './canonical-path.js';
import { type PathFailure, pathFailure, validatePathSegment } from './path-names.js';

/** Proof that a path lay inside its root; only `resolveWithinRoot` issues one that can be checked again. */
export type PathProof = { readonly ok: true; readonly path: string };
export type PathResult = PathProof | PathFailure;

type Resolution = { root: string; relativePath: string; allowRoot: boolean };

const issuedProofs = new WeakMap<PathResult, Resolution>();

/** Proves that a path from outside stays inside `root`, as written and after every link on the way. */
export function resolveWithinRoot(
  root: string,
  relativePath: unknown,
  { allowRoot = false }: { allowRoot?: boolean } = {},
): PathResult {
  if (typeof root !== 'string' || !isAbsolute(root)) {
    return pathFailure('invalid_root', 'Containment root must be an absolute path');
  }
  const parsed = parseRelativePath(relativePath);
  if (!parsed.ok) return parsed;
  if (parsed.segments.length === 0 && allowRoot !== true) {
    return pathFailure('root_not_allowed', 'The root itself requires explicit authorization');
  }
  const lexicalRoot = resolve(root);
  const target = canonicalizeWithinRoot(lexicalRoot, parsed.segments);
  if (!target.ok) return target;

  const proof = Object.freeze({ ok: true, path: target.path } as const);
  issuedProofs.set(proof, { root: lexicalRoot, relativePath: join('.', ...parsed.segments), allowRoot });
  return proof;
}

/** Call it right before each write, rename, folder creation or delete, and use the path it answers. */
export function revalidateWithinRoot(proof: PathResult): PathResult {
  const resolution = issuedProofs.get(proof);
  if (!resolution || !proof.ok) {
    return pathFailure('invalid_proof', 'A previously issued path proof is required');
  }
  const current = resolveWithinRoot(resolution.root, resolution.relativePath, resolution);
  if (current.ok && !pathEqual(current.path, proof.path)) {
    return pathFailure('target_changed', 'Filesystem topology changed after the path was resolved');
  }
  return current;
}

/**
 * Resolves a folder directly inside `root` that must not be a link nor lie behind one, such as a profile's. What
 * it holds would otherwise be read and deleted elsewhere.
 */
export function resolveChildWithoutLinks(root: string, name: string, linkFailure: PathFailure): PathResult {
  const rootProof = resolveWithinRoot(root, '.', { allowRoot: true });
  if (!rootProof.ok) return rootProof;
  const child = resolveWithinRoot(root, name);
  if (!child.ok) return child;
  const expected = join(rootProof.path, name);
  const isPlain =
    process.platform === 'win32'
      ? child.path.toLowerCase() === expected.toLowerCase()
      : toNameForm(child.path) === toNameForm(expected);
  return isPlain ? child : linkFailure;
}

function parseRelativePath(relativePath: unknown): { ok: true; segments: string[] } | PathFailure {
  if (typeof relativePath !== 'string' || relativePath === '') {
    return pathFailure('invalid_path', 'A non-empty relative path is required');
  }
  // The same on every system: a backslash or a drive letter is a plain name on some and a way out on others.
  if (/^([/\\]|[A-Za-z]:)/.test(relativePath)) {
    return pathFailure('absolute_path', 'Absolute, UNC, drive-relative, and device paths are not allowed');
  }
  if (relativePath === '.') return { ok: true, segments: [] };

  const segments = relativePath.split(/[/\\]/);
  for (const segment of segments) {
    if (segment === '..') return pathFailure('path_escape', 'Path traversal is not allowed');
    const valid = validatePathSegment(segment);
    if (!valid.ok) return valid;
  }
  return { ok: true, segments };
}
