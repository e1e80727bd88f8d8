import type { ProjectEntry } from '#shared/projects/projects.js';
import { createTextFilter } from '#shared/texts/fold-text.js';
import { filterProjects, type ProjectFilter } from '../../canvas/chrome/projects/project-filter.js';

/** What the screen can list: the choices of the canvas's picker, and what was put away. */
export type Group = ProjectFilter | { type: 'archived' };

export function groupKey(group: Group): string {
  return group.type === 'category' ? group.categoryId : group.type;
}

export function listGroup(projects: ProjectEntry[], group: Group): ProjectEntry[] {
  if (group.type === 'archived') {
    return filterProjects(
      projects.filter(({ archived }) => archived),
      { type: 'all' },
    );
  }
  return filterProjects(
    projects.filter(({ archived }) => !archived),
    group,
  );
}

/** In all groups: who searches does not know where it is. */
export function findProjects(projects: ProjectEntry[], text: string): ProjectEntry[] {
  const isFound = createTextFilter(text);
  const found = projects.filter(({ name, description }) => isFound(name, description));
  return filterProjects(found, { type: 'all' });
}
