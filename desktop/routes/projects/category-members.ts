import { Router } from 'express';
import type { ProjectsIndex } from '#shared/projects/projects.js';
import { requireProject } from '../../utils/canvas/projects/require-project.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import { findCategory } from './categories.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** Puts a project into categories and takes it out again. */
export function createCategoryMemberRoutes({
  projectIndexUtils,
}: Pick<ProjectRoutesContext, 'projectIndexUtils'>) {
  const { loadProjectsIndex, updateProjectsIndex } = projectIndexUtils;
  const router = Router();

  router.post(
    '/projects/:projectId/categories/:categoryId',
    onFailure({ error: 'Failed to assign category' }),
    async (req, res) => {
      const { projectId, categoryId } = req.params;
      const findMember = (index: ProjectsIndex) => {
        const project = requireProject(index, projectId);
        findCategory(index.categories, categoryId);
        return project;
      };
      let project = findMember(await loadProjectsIndex());
      if (!project.categories?.includes(categoryId)) {
        await updateProjectsIndex((current) => {
          // Looked up anew: the category may have been deleted meanwhile.
          project = findMember(current);
          project.categories = [...new Set([...(project.categories ?? []), categoryId])];
          return current;
        });
      }
      res.json({ success: true, categories: project.categories });
    },
  );

  router.delete(
    '/projects/:projectId/categories/:categoryId',
    onFailure({ error: 'Failed to unassign category' }),
    async (req, res) => {
      const { projectId, categoryId } = req.params;
      const index = await updateProjectsIndex((current) => {
        const project = requireProject(current, projectId);
        project.categories = (project.categories ?? []).filter((id) => id !== categoryId);
        return current;
      });
      res.json({ success: true, categories: requireProject(index, projectId).categories });
    },
  );

  return router;
}
