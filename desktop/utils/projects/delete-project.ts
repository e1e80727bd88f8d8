import { validatePathId } from '../../../src/backend/base/paths/path-policy.js';
import type { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import type { ProjectEntry } from '../../../src/shared/projects.js';
import { errorMessage } from '../../../src/shared/records.js';
import { requireSafe } from '../http/refusal.js';
import type { ProjectIndex } from './project-index.js';
import type { ProjectWorkspaces } from './project-workspaces.js';
import { requireProject } from './require-project.js';

type DeletionServices = {
  projectIndexUtils: Pick<ProjectIndex, 'updateProjectsIndex'>;
  workspaces: ProjectWorkspaces;
  memoryManager: Pick<MemoryManager, 'stageGraphDefinitionDeletion' | 'restoreStagedGraphDefinition'>;
};

/**
 * Moves the project's folder and main graph aside and takes it off the list, all or nothing. Rejects when a step
 * failed, with the undo steps that failed too in the message.
 */
export async function deleteProject(
  projectId: string,
  { projectIndexUtils, workspaces, memoryManager }: DeletionServices,
): Promise<ProjectEntry> {
  const undoSteps: { what: string; run: () => Promise<unknown> }[] = [];
  let deleted!: ProjectEntry;
  try {
    // Everything happens within one change: of two deletions at once, the second finds no project any more.
    await projectIndexUtils.updateProjectsIndex(async (index) => {
      deleted = requireProject(index, projectId);
      const { primaryGraphId } = deleted;
      const graphId = primaryGraphId ? requireSafe(validatePathId(primaryGraphId)).value : null;

      const moved = requireSafe(await workspaces.moveProjectWorkspaceToRecovery(deleted));
      undoSteps.unshift({
        what: 'workspace',
        run: async () => requireSafe(await workspaces.restoreProjectWorkspaceFromRecovery(deleted, moved)),
      });
      const stagedGraph = graphId ? await memoryManager.stageGraphDefinitionDeletion(graphId) : null;
      if (stagedGraph) {
        undoSteps.unshift({
          what: 'graph',
          run: () => memoryManager.restoreStagedGraphDefinition(stagedGraph),
        });
      }
      return { ...index, projects: index.projects.filter((project) => project !== deleted) };
    });
    return deleted;
  } catch (error) {
    if (undoSteps.length === 0) throw error;
    const failures = [errorMessage(error)];
    for (const { what, run } of undoSteps) {
      // One failed step must not keep the next from running.
      await run().catch((failure) => failures.push(`${what} rollback failed: ${errorMessage(failure)}`));
    }
    if (failures.length === 1) throw error;
    throw new Error(failures.join('; '));
  }
}
