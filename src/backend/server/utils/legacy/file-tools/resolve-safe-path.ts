import { existsSync } from 'node:fs';
import { join, normalize, resolve, sep } from 'node:path';
import { canonicalizeWithinRoot } from '#base/paths/canonical-path.js';
import { isExcludedPath } from './excluded-paths.js';

export type PathScope = 'read' | 'list' | 'write' | 'mkdir';

export type ResolveSafePath = (
  requestedPath: unknown,
  scope?: PathScope,
  projectId?: string | null,
) => Promise<string>;

type PathResolverOptions = {
  /** Folders that may be read and listed from everywhere. */
  readOnlyRoots: readonly string[];
  projectsPath: string;
  /** The folder of a project, which need not exist yet; null for an unknown one. */
  findWorkspace: (projectId: string) => Promise<string | null>;
  log: (...values: unknown[]) => void;
};

/** Turns a path that a model asks for into the absolute path that it may use, or throws. */
export function createPathResolver(options: PathResolverOptions): ResolveSafePath {
  const { readOnlyRoots, projectsPath, findWorkspace, log } = options;

  return async (requestedPath, scope = 'read', projectId) => {
    const isReading = scope === 'read' || scope === 'list';
    if (!isReading && !projectsPath) {
      throw new Error('Project workspace directory is not configured. Cannot perform write operations.');
    }
    if (isReading && !projectId && readOnlyRoots.length === 0) {
      throw new Error(
        'File system read access is not configured. Allowed root directories must be set for general browsing.',
      );
    }
    if (typeof requestedPath !== 'string') {
      throw new Error('Invalid path requested: path must be a string.');
    }
    const workspace = projectId ? await findWorkspace(projectId) : null;
    if (projectId && !workspace) throw new Error(`Project with ID ${projectId} not found.`);
    const base = workspace ?? readOnlyRoots[0];
    if (!base) {
      throw new Error('Cannot resolve path: No projectId context and no read-only roots configured.');
    }
    const target = resolve(base, toPlainPath(requestedPath));
    const roots = [...(workspace ? [workspace] : []), ...(isReading ? readOnlyRoots : [])];
    const found = findWithin(roots, target, workspace);
    log('[FS_UTILS] resolveSafePath', { scope, projectId, requestedPath, target, isAllowed: found !== null });
    if (!found) {
      throw new Error(
        `Access denied: Path '${requestedPath}' is outside allowed directories for this operation.`,
      );
    }
    if ([found.path, found.canonicalPath].map(toSlashes).some((path) => isExcludedPath(path))) {
      throw new Error(`Access denied: Path '${requestedPath}' is excluded.`);
    }
    return toSlashes(found.path);
  };
}

/**
 * The names that lead from the root to the path, or null when it lies elsewhere. Models mix up capitals in the way to a
 * root, which on some systems would then be another folder; so join the names to the root.
 */
export function namesBelow(root: string, path: string): string[] | null {
  const rootNames = splitPath(root);
  const names = splitPath(path);
  const isBelow = rootNames.every((name, index) => name.toLowerCase() === names[index]?.toLowerCase());
  return isBelow ? names.slice(rootNames.length) : null;
}

function findWithin(roots: readonly string[], target: string, workspace: string | null) {
  for (const root of roots) {
    const names = namesBelow(root, target);
    if (!names) continue;
    const path = join(resolve(root), ...names);
    const proof = canonicalizeWithinRoot(resolve(root), names);
    if (proof.ok) return { path, canonicalPath: proof.path };
    // A project has no folder before its first file, and what is not there leads nowhere else.
    if (root === workspace && !existsSync(root)) return { path, canonicalPath: path };
  }
  return null;
}

function toPlainPath(requestedPath: string): string {
  return toSlashes(normalize(requestedPath.trim() || '.'));
}

function toSlashes(path: string): string {
  return path.replaceAll('\\', '/');
}

function splitPath(path: string): string[] {
  return resolve(path).split(sep).filter(Boolean);
}
