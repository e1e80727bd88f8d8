import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectDeleted, ProjectForgotten } from '#shared/projects/projects.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { endProjectMemories, findProjectMemories, nameProjectOfTalk } from '../../memory/forget.js';
import { createScratchpads } from '../../utils/agents/scratchpad/scratchpads.js';
import { createExchangeForgetter } from '../../utils/assistant/lumora-conversations/forget-exchanges.js';
import { deleteProject, forgetNames } from '../../utils/canvas/projects/delete-project.js';
import type { ProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import { findMadeThere } from './made-there.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProjectDeletionRoute(context: ProjectRoutesContext, workspaces: ProjectWorkspaces) {
  const { memoryManager, projectIndexUtils, recordChange } = context;
  const { leaveNotes, eraseLeftNotes } = createScratchpads(context);
  const { forgetSaidOver } = createExchangeForgetter(context);
  const router = Router();

  router.delete(
    '/projects/:projectId',
    onFailure({ error: 'Failed to delete project:' }),
    async (req, res) => {
      const projectId = requireSafe(validatePathId(req.params.projectId)).value;
      const known = await projectIndexUtils.getProjectById(projectId);
      if (known) {
        await nameProjectOfTalk(memoryManager, known);
        // Where they cannot stay, they go into the rescue folder with the other files.
        await leaveNotes(known).catch(() => {});
      }
      const { project, hasRescueCopies } = await deleteProject(projectId, { ...context, workspaces });
      const { id, name, folderName = id } = project;
      recordChange('projects', `Deleted: ${name}`);
      // By now the project is gone, whether or not its memories can be counted.
      const memories = await findProjectMemories(memoryManager, project).catch(() => []);
      const madeThere = isOutside() ? [] : await findMadeThere(context, project, memories).catch(() => []);
      // Else the user is asked first.
      if (memories.length === 0) await endProjectMemories(memoryManager, project).catch(() => {});
      res.json({
        success: true,
        message: `Project "${name}" deleted successfully`,
        deletedProject: { id, name, folderName },
        memoryCount: memories.length,
        hasRescueCopies,
        madeThere,
      } satisfies ProjectDeleted);
    },
  );

  /** After its deletion: what was said in it would else still be told to models, and lie on the disk. */
  router.post('/projects/:projectId/forget', async ({ params, body }, res) => {
    const { projectId: id } = params;
    if (await projectIndexUtils.getProjectById(id)) throw new Refusal(409, 'The project is still there');
    const primaryGraphId = textOf(recordOf(body).graphId);
    await endProjectMemories(memoryManager, { id, primaryGraphId });
    const { deletedProjects = [] } = await projectIndexUtils.loadProjectsIndex();
    const project = deletedProjects.find((deleted) => deleted.id === id);
    const { workspace, graphs = [] } = project?.rescueCopies ?? {};
    // First, as pictures stay for as long as any text shows them.
    await memoryManager.eraseRescuedGraphs(graphs);
    if (workspace) await workspaces.eraseRecoveredWorkspace(workspace);
    if (project) await eraseLeftNotes(project);
    if (primaryGraphId) await forgetSaidOver(primaryGraphId);
    const memories = await findProjectMemories(memoryManager, { id, primaryGraphId });
    const ids = memories.map((memory) => memory.id);
    const deleted = await memoryManager.forgetEntries(ids, { goesWhenEmpty: true });
    // Last, as a request that fails is made again.
    await forgetNames(id, projectIndexUtils);
    res.json({ deleted } satisfies ProjectForgotten);
  });

  return router;
}
