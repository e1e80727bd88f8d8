import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../../system/http/refusal.js';

/** For changes, which see the whole index. To programs outside, a private project is not there. */
export function requireProject({ projects }: ProjectsIndex, projectId: string): ProjectEntry {
  const project = projects.find(({ id }) => id === projectId);
  if (!project || (project.isPrivate && isOutside())) throw new Refusal(404, 'Project not found');
  return project;
}
