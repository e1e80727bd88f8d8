import { isReservedDeviceName } from '#base/paths/path-policy.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';

const MAX_LENGTH = 50;
const NAMELESS = 'unnamed-project';

/** Makes a folder name of a display name. It may still be one that the path policy refuses, such as `con`. */
export function generateFolderName(name: unknown): string {
  if (typeof name !== 'string') return NAMELESS;
  const folderName = name
    .toLowerCase()
    .trim()
    .replaceAll(/\s+/g, '-')
    .replaceAll(/[^a-z0-9_-]/g, '')
    .replaceAll(/-+/g, '-')
    .replaceAll(/^-|-$/g, '')
    .slice(0, MAX_LENGTH);
  return folderName || NAMELESS;
}

/** The name itself, or the first of `name-2`, `name-3` and so on that no other project has. */
export function ensureUniqueFolderName(
  base: string,
  projects: Pick<ProjectEntry, 'id' | 'folderName'>[],
  excludedId?: string,
): string {
  const taken = new Set(projects.filter(({ id }) => id !== excludedId).map(({ folderName }) => folderName));
  let folderName = base;
  for (let suffix = 2; taken.has(folderName); suffix += 1) folderName = `${base}-${suffix}`;
  return folderName;
}

export function validateFolderName(folderName: unknown): { valid: true } | { valid: false; error: string } {
  if (typeof folderName !== 'string' || folderName === '') return invalid('Folder name is required');
  if (folderName.length > MAX_LENGTH) return invalid('Folder name must be 1-50 characters');
  if (!/^[a-z0-9_-]+$/.test(folderName)) {
    return invalid('Folder name can only contain lowercase letters, numbers, hyphens, and underscores');
  }
  if (/^-|-$/.test(folderName)) return invalid('Folder name cannot start or end with hyphens');
  if (isReservedDeviceName(folderName)) return invalid('Folder name uses a reserved system name');
  return { valid: true };
}

/** Gives the projects of early versions, which had no folder name, one that collides with no other. */
export function migrateProjectsWithFolderNames({ projects }: Pick<ProjectsIndex, 'projects'>): {
  migrated: number;
  projects: ProjectEntry[];
} {
  const named = [...projects];
  let migrated = 0;
  for (const [position, project] of projects.entries()) {
    if (project.folderName) continue;
    const folderName = ensureUniqueFolderName(generateFolderName(project.name), named);
    named[position] = { ...project, folderName };
    migrated += 1;
  }
  return { migrated, projects: named };
}

function invalid(error: string): { valid: false; error: string } {
  return { valid: false, error };
}
