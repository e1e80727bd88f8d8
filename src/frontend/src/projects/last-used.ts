import type { ProjectEntry } from '#shared/projects/projects.js';

/** The project used last; of equal ones, and where no time is known, the first in the list. */
export function findLastUsed(projects: ProjectEntry[]): ProjectEntry | undefined {
  return [...projects].sort((a, b) => lastUse(b) - lastUse(a))[0];
}

function lastUse({ lastOpenedAt, createdAt }: ProjectEntry): number {
  return Date.parse(lastOpenedAt ?? createdAt ?? '') || 0;
}
