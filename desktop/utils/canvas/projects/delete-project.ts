import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectEntry, ProjectsIndex, RescueCopies } from '#shared/projects/projects.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isOutside } from '#store/privacy/audience.js';
import { hashMark, projectNameMark } from '#store/privacy/marked-record.js';
import { requireSafe } from '../../system/http/refusal.js';
import type { ProjectIndex } from './project-index.js';
import type { ProjectWorkspaces } from './project-workspaces.js';
import { requireProject } from './require-project.js';

type DeletionServices = {
  projectIndexUtils: Pick<ProjectIndex, 'updateProjectsIndex'>;
  workspaces: ProjectWorkspaces;
  memoryManager: Pick<MemoryManager, 'listRescuedGraphs' | 'stageGraphDefinitionDeletion'>;
};

type Deletion = { project: ProjectEntry; hasRescueCopies: boolean };

type Rescue = { rescueCopies: RescueCopies; hasRescueCopies: boolean };

/**
 * Takes the project off the list and moves its folder and main graph aside, all or nothing. Rejects when a step failed,
 * with the undo steps that failed too in the message.
 */
export async function deleteProject(projectId: string, services: DeletionServices): Promise<Deletion> {
  const { updateProjectsIndex } = services.projectIndexUtils;
  let deleted!: ProjectEntry;
  let formerIndex!: ProjectsIndex;
  let rescue!: Rescue;
  let failure: unknown;
  // The list comes first: after a crash in between, it must name no project whose files are gone.
  const removal = updateProjectsIndex((index) => {
    deleted = requireProject(index, projectId);
    formerIndex = index;
    const { projects, deletedPrivateIds = [], deletedProjects = [] } = index;
    const { id, name, folderName } = deleted;
    return {
      ...index,
      projects: projects.filter((project) => project !== deleted),
      deletedProjects: [...deletedProjects, { id, name, folderName }],
      ...(deleted.isPrivate && { deletedPrivateIds: [...deletedPrivateIds, deleted.id] }),
    };
  });
  // Both changes are asked for at once, so that no new project can take over the folder between them.
  const clearance = updateProjectsIndex(async (index) => {
    await removal;
    try {
      rescue = await moveFilesAside(deleted, services);
      const { rescueCopies, hasRescueCopies } = rescue;
      const { primaryGraphId: graphId } = deleted;
      const question = { graphId, hasRescueCopies };
      // The user may want them gone only after the application has started anew.
      const deletedProjects = index.deletedProjects?.map((project) =>
        project.id === projectId ? { ...project, rescueCopies, ...(!isOutside() && { question }) } : project,
      );
      return { ...index, deletedProjects };
    } catch (error) {
      failure = error;
      return formerIndex;
    }
  });
  await Promise.all([removal, clearance]);
  if (failure) throw failure;
  return { project: deleted, hasRescueCopies: rescue.hasRescueCopies };
}

/** Leaves of a deleted project no more than tells what was private. */
export async function forgetNames(
  id: string,
  { updateProjectsIndex }: DeletionServices['projectIndexUtils'],
): Promise<void> {
  await updateProjectsIndex(({ deletedProjects = [], ...index }) => ({
    ...index,
    deletedProjects: deletedProjects.map((project) => {
      if (project.id !== id || project.name === undefined) return project;
      if (!index.deletedPrivateIds?.includes(id)) return { id };
      const names = [project.name, project.folderName ?? ''].filter(Boolean);
      return { id, nameHashes: names.map((name) => hashMark(projectNameMark(name))) };
    }),
  }));
}

async function moveFilesAside(
  project: ProjectEntry,
  { workspaces, memoryManager }: DeletionServices,
): Promise<Rescue> {
  const { primaryGraphId } = project;
  const graphId = primaryGraphId ? requireSafe(validatePathId(primaryGraphId)).value : null;
  const moved = requireSafe(await workspaces.moveProjectWorkspaceToRecovery(project));
  try {
    const stage = graphId && (await memoryManager.stageGraphDefinitionDeletion(graphId));
    return {
      rescueCopies: {
        ...(moved.path !== null && { workspace: moved.recoveryName }),
        graphs: stage ? memoryManager.listRescuedGraphs(stage) : [],
      },
      // Where that cannot be read, something may be there.
      hasRescueCopies: Boolean(stage) || (await workspaces.holdsFiles(moved).catch(() => true)),
    };
  } catch (error) {
    try {
      requireSafe(await workspaces.restoreProjectWorkspaceFromRecovery(project, moved));
    } catch (undoError) {
      throw new Error(`${errorMessage(error)}; workspace rollback failed: ${errorMessage(undoError)}`);
    }
    throw error;
  }
}
