import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { listNames } from '#base/files/list-names.js';
import { readFolder } from '#base/files/read-folder.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import {
  type PathFailure,
  type PathResult,
  pathFailure,
  resolveProjectWorkspaceWithProof,
  resolveWithinRoot,
  revalidateWithinRoot,
} from '#base/paths/path-policy.js';
import type { FormerProject, ProjectEntry } from '#shared/projects/projects.js';
import { ensureFolder } from '../../system/storage/ensure-folder.js';
import { openFileVersions } from '../../system/storage/file-versions.js';

export type ProjectWorkspaces = ReturnType<typeof createProjectWorkspaces>;

/** `path` is null when the project had no folder, and there is nothing to restore. */
type MovedWorkspace = { ok: true; path: null } | { ok: true; path: string; recoveryName: string };

type WorkspaceOwner = Pick<ProjectEntry, 'id' | 'folderName'>;

const RECOVERY_FOLDER = '.recovery';

/** The folders of projects. A deleted project's folder is moved aside, and erased only with what was said there. */
export function createProjectWorkspaces({ projectsPath }: { projectsPath: string }) {
  /** The folder need not exist. */
  function resolveProjectWorkspace(project: WorkspaceOwner): Promise<PathResult> {
    return resolveProjectWorkspaceWithProof({
      projectId: project.id,
      projectsPath,
      getProjectById: () => project,
    });
  }

  function ensureProjectWorkspace(project: WorkspaceOwner): Promise<PathResult> {
    return ensureFolder(() => resolveProjectWorkspace(project));
  }

  async function moveProjectWorkspaceToRecovery(
    project: WorkspaceOwner,
  ): Promise<MovedWorkspace | PathFailure> {
    const workspace = await resolveProjectWorkspace(project);
    if (!workspace.ok) return workspace;
    if (!existsSync(workspace.path)) return { ok: true, path: null };

    const recovery = await ensureFolder(() => resolveWithinRoot(projectsPath, RECOVERY_FOLDER));
    if (!recovery.ok) return recovery;
    const folderName = project.folderName || project.id;
    const recoveryName = `${folderName}-deleted-${Date.now()}-${randomBytes(4).toString('hex')}`;
    const moved = await moveFolder(workspace, resolveWithinRoot(recovery.path, recoveryName));
    // The next project of this name has files of its own. Where they cannot go, they harm nobody.
    if (moved.ok)
      await openFileVersions(workspace.path)
        ?.remove()
        .catch(() => {});
    return moved.ok ? { ok: true, path: moved.path, recoveryName } : moved;
  }

  async function restoreProjectWorkspaceFromRecovery(
    project: WorkspaceOwner,
    moved: MovedWorkspace,
  ): Promise<PathResult | { ok: true; path: null }> {
    if (moved.path === null) return { ok: true, path: null };
    const workspace = await resolveProjectWorkspace(project);
    if (!workspace.ok) return workspace;
    if (existsSync(workspace.path)) {
      return pathFailure(
        'workspace_restore_conflict',
        'The original project workspace path is already occupied',
      );
    }
    const recovered = resolveWithinRoot(projectsPath, `${RECOVERY_FOLDER}/${moved.recoveryName}`);
    if (!recovered.ok) return recovered;
    if (!existsSync(recovered.path)) {
      return pathFailure('workspace_recovery_missing', 'The recovered project workspace could not be found');
    }
    return moveFolder(recovered, workspace);
  }

  async function holdsFiles({ path }: MovedWorkspace): Promise<boolean> {
    return path !== null && (await readFolder(path)).length > 0;
  }

  function locateRecoveredWorkspace(recoveryName: string): string {
    const recovered = resolveWithinRoot(projectsPath, `${RECOVERY_FOLDER}/${recoveryName}`);
    const proof = recovered.ok ? revalidateWithinRoot(recovered) : recovered;
    if (!proof.ok) throw new Error(proof.error.message);
    return proof.path;
  }

  /** For what the user wants gone for good, at any later time. */
  async function eraseRecoveredWorkspace(recoveryName: string): Promise<void> {
    await rm(locateRecoveredWorkspace(recoveryName), { recursive: true, force: true });
  }

  /** A file of a deleted project, for as long as the project's files lie aside. */
  async function findRecoveredFile({ folderName, id, rescueCopies }: FormerProject, filePath: unknown) {
    const all = await listNames(join(projectsPath, RECOVERY_FOLDER));
    // Earlier versions have not noted the name, and other projects may have been called so, too.
    const isOwn = (name: string) =>
      rescueCopies ? name === rescueCopies.workspace : name.startsWith(`${folderName || id}-deleted-`);
    for (const name of all.filter(isOwn)) {
      const file = resolveWithinRoot(join(projectsPath, RECOVERY_FOLDER, name), filePath);
      if (file.ok && existsSync(file.path)) return file;
    }
    return undefined;
  }

  return {
    resolveProjectWorkspace,
    ensureProjectWorkspace,
    moveProjectWorkspaceToRecovery,
    restoreProjectWorkspaceFromRecovery,
    holdsFiles,
    locateRecoveredWorkspace,
    findRecoveredFile,
    eraseRecoveredWorkspace,
  };
}

/** Proves both places again right before the move: a link put in the way since would lead it elsewhere. */
async function moveFolder(from: PathResult, to: PathResult): Promise<PathResult> {
  const target = to.ok ? revalidateWithinRoot(to) : to;
  if (!target.ok) return target;
  const source = revalidateWithinRoot(from);
  if (!source.ok) return source;
  await rename(source.path, target.path);
  return target;
}
