import type { ProjectEntry, ProjectsIndex } from '../../../../src/shared/projects.js';
import { Refusal } from '../../system/http/refusal.js';

export function requireProject({ projects }: ProjectsIndex, projectId: string): ProjectEntry {
  const project = projects.find(({ id }) => id === projectId);
  if (!project) throw new Refusal(404, 'Project not found');
  return project;
}
