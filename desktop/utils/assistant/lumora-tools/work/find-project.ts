import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';

/** The screen of all tools that work on projects. */
export const PROJECT_MANAGER = { view: 'projectManager', place: 'the Project Manager view' };

export const projectId = text('The id of the project, from `list_projects`');

export function findProject({ projects }: ProjectsIndex, id: string): ProjectEntry {
  const project = projects.find((each) => each.id === id);
  if (!project) throw new ToolError(`Project not found: ${id}`);
  return project;
}
