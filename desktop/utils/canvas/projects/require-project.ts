import { isOutside } from '../../../../src/backend/common/audience.js';
import type { ProjectEntry, ProjectsIndex } from '../../../../src/shared/projects.js';
import { Refusal } from '../../system/http/refusal.js';

/** For changes, which see the whole index. To programs outside, a private project is not there. */
export function requireProject({ projects }: ProjectsIndex, projectId: string): ProjectEntry {
  const project = projects.find(({ id }) => id === projectId);
  if (!project || (project.isPrivate && isOutside())) throw new Refusal(404, 'Project not found');
  return project;
}
