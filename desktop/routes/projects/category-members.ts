import { Router } from 'express';
import type { ProjectEntry, ProjectsIndex } from '../../../src/shared/projects.js';
import { failWith, Refusal } from '../../utils/storage/refusal.js';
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
    async (req, res) => {
      const { projectId, categoryId } = req.params;
      const index = await loadProjectsIndex();
      let project = findProject(index, projectId);
      findCategory(index.categories, categoryId);
      if (!project.categories?.includes(categoryId)) {
        const changed = await updateProjectsIndex((current) => {
          const { categories = [] } = findProject(current, projectId);
          findProject(current, projectId).categories = [...new Set([...categories, categoryId])];
          return current;
        });
        project = findProject(changed, projectId);
      }
      res.json({ success: true, categories: project.categories });
    },
    failWith(() => 'Failed to assign category'),
  );

  router.delete(
    '/projects/:projectId/categories/:categoryId',
    async (req, res) => {
      const { projectId, categoryId } = req.params;
      const index = await updateProjectsIndex((current) => {
        const project = findProject(current, projectId);
        project.categories = (project.categories ?? []).filter((id) => id !== categoryId);
        return current;
      });
      res.json({ success: true, categories: findProject(index, projectId).categories });
    },
    failWith(() => 'Failed to unassign category'),
  );

  return router;
}

function findProject({ projects }: ProjectsIndex, projectId: string): ProjectEntry {
  const project = projects.find(({ id }) => id === projectId);
  if (!project) throw new Refusal(404, 'Project not found');
  return project;
}
