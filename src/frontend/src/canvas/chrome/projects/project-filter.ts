import type { ProjectEntry } from '#shared/projects/projects.js';
import { isRecord } from '#shared/values/unknown-values.js';

/** Which projects a list shows. The picker of the canvas and the projects screen share the user's choice. */
export type ProjectFilter =
  { type: 'all' | 'recent' | 'recently-created' | 'favorites' } | { type: 'category'; categoryId: string };

const RECENT_PROJECTS_LIMIT = 10;

const PLAIN_TYPES: unknown[] = ['all', 'recent', 'recently-created', 'favorites'];

export function parseProjectFilter(text: string | null): ProjectFilter {
  try {
    const filter: unknown = JSON.parse(text ?? 'null');
    if (!isRecord(filter)) return { type: 'recent' };
    const { type, categoryId } = filter;
    if (type === 'category' && typeof categoryId === 'string') return { type, categoryId };
    if (PLAIN_TYPES.includes(type)) return { type } as ProjectFilter;
  } catch {
    // Nothing that can be read is no choice.
  }
  return { type: 'recent' };
}

export function filterProjects(projects: ProjectEntry[], filter: ProjectFilter): ProjectEntry[] {
  switch (filter.type) {
    case 'all':
      return byName(projects);
    case 'recent':
      return latest(projects, ({ lastOpenedAt, createdAt }) => lastOpenedAt ?? createdAt);
    case 'recently-created':
      return latest(projects, ({ createdAt }) => createdAt);
    case 'favorites':
      return byName(projects.filter(({ favorited }) => favorited));
    case 'category':
      return byName(projects.filter(({ categories }) => categories?.includes(filter.categoryId)));
  }
}

function byName(projects: ProjectEntry[]): ProjectEntry[] {
  return projects.toSorted((a, b) => (a.name ?? '').localeCompare(b.name ?? ''));
}

function latest(projects: ProjectEntry[], timeOf: (project: ProjectEntry) => string | undefined) {
  const time = (project: ProjectEntry) => Date.parse(timeOf(project) ?? '') || 0;
  return projects.toSorted((a, b) => time(b) - time(a)).slice(0, RECENT_PROJECTS_LIMIT);
}
