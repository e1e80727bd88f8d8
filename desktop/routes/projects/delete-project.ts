/*
 * Takes a project away in two steps. The DELETE route removes it, has its notes and pictures set
 * aside, and answers with what is left, so that the user can decide about that. The route to
 * forget comes after it and erases the memories, the rescued graphs, the recovered workspace and
 * the notes, and drops the names at the very end. It learns what to erase from the
 * `deletedProjects` of the index, which the deletion must have filled before. `askedIds` is shared
 * with the route for open questions, which passes over the ids in it.
 */
import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectDeleted, ProjectForgotten } from '#shared/projects/projects.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { endProjectMemories, findProjectMemories, nameProjectOfTalk } from '../../memory/forget.js';
import { createScratchpads } from '../../utils/agents/scratchpad/scratchpads.js';
import { createExchangeForgetter } from '../../utils/assistant/lumora-conversations/forget-exchanges.js';
import { deleteProject, forgetNames } from '../../utils/canvas/projects/delete-project.js';
import type { ProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import { keepShownPictures } from '../../utils/system/images/kept-pictures.js';
import { requireProfileRoot } from '../../utils/system/profiles/profile-root.js';
import { findLeft, isGraphInUse } from './open-questions.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProjectDeletionRoute(
  context: ProjectRoutesContext,
  { workspaces, askedIds }: { workspaces: ProjectWorkspaces; askedIds: Set<string> },
) {
  const { memoryManager, projectIndexUtils, recordChange } = context;
  const { leaveNotes, eraseLeftNotes } = createScratchpads(context);
  const { forgetSaidOver } = createExchangeForgetter(context);
  const router = Router();

  router.delete(
    '/projects/:projectId',
    onFailure({ error: 'Failed to delete project:' }),
    async (req, res) => {
      const projectId = requireSafe(validatePathId(req.params.projectId)).value;
      // Read before the deletion, as naming the talk and leaving the notes both need the whole
      // entry. An unknown id is not refused here: it goes on to `deleteProject`.
      const known = await projectIndexUtils.getProjectById(projectId);
      if (known) {
        await nameProjectOfTalk(memoryManager, known);
        // Where they cannot stay, they go into the rescue folder with the other files.
        await leaveNotes(known).catch(() => {});
      }
      // By the window that has sent this.
      askedIds.add(projectId);
      const { project, hasRescueCopies } = await deleteProject(projectId, { ...context, workspaces });
      const { name } = project;
      recordChange('projects', `Deleted: ${name}`);
      // Backups take none of what lies aside. Until that is erased, it is shown from there all the same.
      await keepPictures(projectId).catch(() => {});
      // Comes after the deletion, so the project itself is no longer among those whose canvas
      // counts as in use.
      const left = await findLeft(context, project);
      // Else the user is asked first.
      if (left.memoryCount === 0) await endProjectMemories(memoryManager, project).catch(() => {});
      res.json({
        success: true,
        message: `Project "${name}" deleted successfully`,
        ...left,
        hasRescueCopies,
      } satisfies ProjectDeleted);
    },
  );

  /** After its deletion: what was said in it would else still be told to models, and lie on the disk. */
  router.post('/projects/:projectId/forget', async ({ params, body }, res) => {
    const id = requireSafe(validatePathId(params.projectId)).value;
    // The id must be out of the index first, else the memories of a living project would go.
    if (await projectIndexUtils.getProjectById(id)) throw new Refusal(409, 'The project is still there');
    const { projects, deletedProjects = [] } = await projectIndexUtils.loadProjectsIndex();
    const graphId = textOf(recordOf(body).graphId);
    // Where a later project has taken the same graph id, say `boat`, the id is dropped here. What
    // was said on the new canvas then stays, and `forgetSaidOver` is not called.
    const primaryGraphId = isGraphInUse(graphId, projects) ? '' : graphId;
    await endProjectMemories(memoryManager, { id, primaryGraphId });
    const project = deletedProjects.find((deleted) => deleted.id === id);
    const { workspace, graphs = [] } = project?.rescueCopies ?? {};
    // Must come before the recovered workspace is erased, as that is where the pictures are taken
    // from. Unlike after the deletion, a failure is not swallowed here: it ends the request while
    // the source still exists.
    await keepPictures(id);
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

  /** Has the project's pictures stay where other texts show them. */
  async function keepPictures(projectId: string): Promise<void> {
    const { deletedProjects = [] } = await projectIndexUtils.loadProjectsIndex();
    // Without a recovered workspace there is nothing to take pictures from, and the call ends
    // quietly.
    const name = deletedProjects.find(({ id }) => id === projectId)?.rescueCopies?.workspace;
    if (!name) return;
    const source = workspaces.locateRecoveredWorkspace(name);
    await keepShownPictures(requireProfileRoot(context.resolvedPaths), { projectId, source });
  }

  return router;
}
