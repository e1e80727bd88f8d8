import type { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import type { ProjectEntry } from '../../../src/shared/projects.js';
import { errorMessage } from '../../../src/shared/records.js';
import { type PathFailure, validatePathId } from '../paths/path-policy.js';
import type { ProjectIndex } from './project-index.js';
import type { ProjectWorkspaces } from './project-workspaces.js';

type DeletionServices = {
  projectIndexUtils: Pick<ProjectIndex, 'updateProjectsIndex'>;
  workspaces: ProjectWorkspaces;
  memoryManager: Pick<MemoryManager, 'stageGraphDefinitionDeletion' | 'restoreStagedGraphDefinition'>;
};

/**
 * Moves the project's folder and main graph aside and takes it off the list, all or nothing. Answers a failure when
 * one of its paths is not safe, and then nothing has changed; rejects when a step failed, with the undo steps that
 * failed too in the message.
 */
export async function deleteProject(
  project: ProjectEntry,
  { projectIndexUtils, workspaces, memoryManager }: DeletionServices,
): Promise<{ ok: true } | PathFailure> {
  const { primaryGraphId } = project;
  const graphId = primaryGraphId ? validatePathId(primaryGraphId) : null;
  if (graphId && !graphId.ok) return graphId;
  const moved = await workspaces.moveProjectWorkspaceToRecovery(project);
  if (!moved.ok) return moved;

  let stagedGraph: Awaited<ReturnType<MemoryManager['stageGraphDefinitionDeletion']>> = null;
  try {
    if (graphId) stagedGraph = await memoryManager.stageGraphDefinitionDeletion(graphId.value);
    await projectIndexUtils.updateProjectsIndex((index) => ({
      ...index,
      projects: index.projects.filter(({ id }) => id !== project.id),
    }));
    return { ok: true };
  } catch (error) {
    const failures = [
      errorMessage(error),
      await undo('graph', async () => {
        if (stagedGraph) await memoryManager.restoreStagedGraphDefinition(stagedGraph);
      }),
      await undo('workspace', async () => {
        const restored = await workspaces.restoreProjectWorkspaceFromRecovery(project, moved);
        if (!restored.ok) throw new Error(restored.error.message);
      }),
    ];
    throw new Error(failures.filter(Boolean).join('; '));
  }
}

/** What went wrong, if anything did: one failed step must not keep the next from running. */
async function undo(what: string, step: () => Promise<void>): Promise<string | undefined> {
  try {
    await step();
  } catch (error) {
    return `${what} rollback failed: ${errorMessage(error)}`;
  }
}
