import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectCategory, ProjectEntry } from '#shared/projects/projects.js';
import { randomId } from '#shared/values/random-id.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { ProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';
import { requireFreeName } from './require-free-name.js';

export function createProjectCreationRoute(
  { projectIndexUtils, memoryManager, recordChange }: ProjectRoutesContext,
  workspaces: ProjectWorkspaces,
) {
  const { updateProjectsIndex, generateFolderName, ensureUniqueFolderName } = projectIndexUtils;

  return Router().post(
    '/projects/create',
    onFailure({ error: 'Failed to create project:' }),
    async (req, res) => {
      const { projectName, categoryId } = recordOf(req.body);
      if (typeof projectName !== 'string' || !projectName.trim()) {
        throw new Refusal(400, 'projectName (string) is required.');
      }
      // Everything happens within one change, so that no two projects get the same name or folder.
      const { projects } = await updateProjectsIndex(async (index) => {
        const name = requireFreeName(projectName, index.projects);
        const categories = readCategories(categoryId, index.categories);
        // A graph may outlive its project, or be saved just after that was deleted: it is not this one's.
        const graphIds = await memoryManager.listGraphDefinitions();
        const folderName = ensureUniqueFolderName(generateFolderName(name), [
          ...index.projects,
          ...graphIds.map((graphId) => ({ id: '', folderName: graphId })),
        ]);
        requireSafe(validatePathId(folderName));
        const project = createEntry({ name, folderName, categories });
        requireSafe(await workspaces.ensureProjectWorkspace(project));
        return { ...index, projects: [...index.projects, project] };
      });
      const { folderName: _, ...project } = projects.at(-1)!;
      const place = project.categories?.length ? ' (in category)' : '';
      recordChange('projects', `Created: ${project.name}${place}`, project.id);
      res.json(project satisfies ProjectEntry);
    },
  );
}

function readCategories(categoryId: unknown, known: ProjectCategory[] = []): string[] {
  if (categoryId === undefined || categoryId === null || categoryId === '') return [];
  if (typeof categoryId !== 'string') throw new Refusal(400, 'categoryId must be a string when provided.');
  if (!known.some(({ id }) => id === categoryId)) {
    throw new Refusal(400, `Category '${categoryId}' not found.`);
  }
  return [categoryId];
}

function createEntry(given: { name: string; folderName: string; categories: string[] }): ProjectEntry {
  const { name, folderName, categories } = given;
  const now = new Date().toISOString();
  return {
    id: `proj_${randomId(8)}`,
    name,
    folderName,
    primaryGraphId: folderName,
    createdAt: now,
    lastOpenedAt: now,
    description: `Project: ${name}`,
    favorited: false,
    categories,
  };
}
