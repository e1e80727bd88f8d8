import { Router } from 'express';
import { validatePathId } from '../../utils/paths/path-policy.js';
import { deleteProject } from '../../utils/projects/delete-project.js';
import type { ProjectWorkspaces } from '../../utils/projects/project-workspaces.js';
import { failWith, Refusal, requireSafe } from '../../utils/storage/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProjectDeletionRoute(context: ProjectRoutesContext, workspaces: ProjectWorkspaces) {
  const { projectIndexUtils, memoryManager, recordChange } = context;

  return Router().delete(
    '/projects/:projectId',
    async (req, res) => {
      const { projectId } = req.params;
      requireSafe(validatePathId(projectId));
      const { projects } = await projectIndexUtils.loadProjectsIndex();
      const project = projects.find(({ id }) => id === projectId);
      if (!project) throw new Refusal(404, 'Project not found');
      requireSafe(await deleteProject(project, { projectIndexUtils, workspaces, memoryManager }));

      const { id, name, folderName = id } = project;
      recordChange?.('projects', `Deleted: ${name}`);
      res.json({
        success: true,
        message: `Project "${name}" deleted successfully`,
        deletedProject: { id, name, folderName },
      });
    },
    failWith((message) => `Failed to delete project: ${message}`),
  );
}
