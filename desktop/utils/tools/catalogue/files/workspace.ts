import { stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { readFolder } from '#base/files/read-folder.js';
import { type PathProof, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { requireSafe } from '../../../system/http/refusal.js';
import { ensureFolder } from '../../../system/storage/ensure-folder.js';
import { readText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';

export type Workspace = Awaited<ReturnType<typeof openWorkspace>>;

export type WorkspaceEntry = { name: string; type: 'file' | 'directory'; size?: number };

/** Projects hold thousands of files there that nobody has written. */
const SKIPPED_FOLDERS = new Set(['node_modules', '.git']);

/** The files of the project that a call belongs to. No path leads out of them, by links neither. */
export async function openWorkspace(args: JsonRecord, call: ToolCall) {
  const projectId = call.currentProjectId ?? readText(args, 'projectId');
  if (!projectId) throw new Error(`No project in context for ${call.toolName}`);
  const { getProjectWorkspaceResolution } = call.projectIndexUtils;
  const { projectsPath } = call.resolvedPaths;
  // Imported projects have no folder until something needs it.
  const workspace = await ensureFolder(() => getProjectWorkspaceResolution(projectId, projectsPath));
  if (!workspace.ok) {
    const { code, message } = workspace.error;
    // Models give a project's name for its id, and few names have the form of one.
    const isUnknown = code === 'project_not_found' || code === 'invalid_id';
    throw new Error(isUnknown ? `Project ${projectId} not found` : message);
  }
  const root = workspace.path;

  function locate(path: string, options?: { allowRoot?: boolean }): PathProof {
    return requireSafe(resolveWithinRoot(root, toPlainPath(path), options));
  }

  /** Everything in a folder, with the paths that the tools take. Links are neither listed nor followed. */
  async function* list(given: string, isRecursive: boolean): AsyncGenerator<WorkspaceEntry> {
    const folder = toPlainPath(given);
    const { path } = locate(folder, { allowRoot: true });
    const entries = await readFolder(path);
    for (const entry of entries.sort((a, b) => a.name.localeCompare(b.name))) {
      const name = folder === '.' ? entry.name : `${folder}/${entry.name}`;
      if (entry.isFile()) {
        yield { name, type: 'file', size: (await stat(join(path, entry.name))).size };
      } else if (entry.isDirectory()) {
        yield { name, type: 'directory' };
        if (isRecursive && !SKIPPED_FOLDERS.has(entry.name)) yield* list(name, true);
      }
    }
  }

  return {
    projectId,
    /** The folder's name; where it lies on this machine is nobody's business. */
    base: basename(root),
    locate,
    list,
  };
}

/** Models write "./src/" for "src", and "/" for all of the workspace. */
function toPlainPath(path: string): string {
  // The end is looked for only where slashes begin: from each one in a long row, it would take minutes.
  return path.replace(/^(?:\.\/)+/, '').replace(/(?<!\/)\/+$/, '') || '.';
}

/** Each family of tools calls it by another name, and models mix them up. */
export function requirePath(args: JsonRecord): string {
  const path = readText(args, 'filePath') ?? readText(args, 'path');
  if (!path) throw new Error('filePath is required');
  return path;
}

/** Says in plain words that a file is missing, under the name by which it was asked for. */
export async function orMissing<T>(name: string, reading: Promise<T>): Promise<T> {
  return reading.catch((error) => {
    throw isMissing(error) ? new Error(`File not found: ${name}`) : error;
  });
}
