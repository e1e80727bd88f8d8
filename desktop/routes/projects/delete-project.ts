import { Router } from 'express';
import { validatePathId } from '../../../src/backend/base/paths/path-policy.js';
import type { ProjectDeleted } from '../../../src/shared/projects.js';
import { deleteProject } from '../../utils/canvas/projects/delete-project.js';
import type { ProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { onFailure, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProjectDeletionRoute(context: ProjectRoutesContext, workspaces: ProjectWorkspaces) {
  return Router().delete(
    '/projects/:projectId',
    onFailure({ error: 'Failed to delete project:' }),
    async (req, res) => {
      const projectId = requireSafe(validatePathId(req.params.projectId)).value;
      const { id, name, folderName = id } = await deleteProject(projectId, { ...context, workspaces });
      context.recordChange('projects', `Deleted: ${name}`);
      res.json({
        success: true,
        message: `Project "${name}" deleted successfully`,
        deletedProject: { id, name, folderName },
      } satisfies ProjectDeleted);
    },
  );
}
