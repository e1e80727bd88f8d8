/*
 * Answers whether paths stay inside a workspace: as a boolean, as a list of risks, or as the
 * resolved path or an error message. All three rest on `resolveWithinRoot` with the root allowed,
 * so they agree.
 */
import { resolveWithinRoot } from './path-policy.js';

type PathRisk = { type: 'path_escape'; file: string; message: string };

/** The workspace itself counts as inside. */
export function isPathWithinWorkspace(filePath: string, workspacePath: string): boolean {
  return resolveWithinRoot(workspacePath, filePath, { allowRoot: true }).ok;
}

/**
 * Empty when every path stays inside. The risks keep the order of the files, and a file named
 * twice is reported twice.
 */
export function validatePathsInPatchSet(filePaths: string[], workspacePath: string): PathRisk[] {
  return filePaths
    .filter((file) => !isPathWithinWorkspace(file, workspacePath))
    .map((file) => ({ type: 'path_escape', file, message: `Path escapes project workspace: ${file}` }));
}

export function resolveSafePath(
  relativePath: string,
  workspacePath: string,
): { path: string } | { error: string } {
  const result = resolveWithinRoot(workspacePath, relativePath, { allowRoot: true });
  return result.ok ? { path: result.path } : { error: result.error.message };
}
