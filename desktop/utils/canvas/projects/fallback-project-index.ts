/*
 * Keeps the list of projects in one JSON file and offers the operations of a project index on it.
 * Reads go through `loadProjectsIndex`, which turns a failure or an outside audience into an empty
 * list, while writes go to the file's own `update`. `summarizeProjects` works with whatever loader
 * it is handed and fills the gaps in each entry.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

export type ProjectSummary = Required<
  Pick<ProjectEntry, 'id' | 'name' | 'primaryGraphId' | 'createdAt' | 'lastOpenedAt' | 'description'>
>;

/** Lists the projects for the stand-in of the memory store. */
export async function summarizeProjects({
  loadProjectsIndex,
}: Pick<ProjectIndexOperations, 'loadProjectsIndex'>): Promise<ProjectSummary[]> {
  // Taken once, so that all entries without dates get the same time.
  const now = new Date().toISOString();
  try {
    const { projects } = await loadProjectsIndex();
    // An entry without a graph id falls back to its folder name, then to its own id, so the
    // required field is filled.
    return projects.map(({ id, name, folderName, primaryGraphId, createdAt, lastOpenedAt, description }) => ({
      id,
      name,
      primaryGraphId: primaryGraphId || folderName || id,
      createdAt: createdAt || now,
      lastOpenedAt: lastOpenedAt || createdAt || now,
      description: description || '',
    }));
  } catch {
    return [];
  }
}

/** A plain index in the data root, so that the server still starts when the project index module does not load. */
export function createFallbackProjectIndex(dataRoot: string): ProjectIndexOperations {
  const file = createJsonFile<ProjectsIndex>({
    path: join(dataRoot, 'projects_index.json'),
    parse(value) {
      // The file may hold a bare array or a record with `projects`. A record without that key
      // counts as an empty list; anything else throws.
      const projects = isRecord(value) ? (value.projects ?? []) : value;
      if (!Array.isArray(projects)) throw new Error('Not a list of projects');
      return { projects };
    },
    empty: () => ({ projects: [] }),
  });

  async function loadProjectsIndex(): Promise<ProjectsIndex> {
    // This index belongs to no profile, whose files would tell what is private.
    if (isOutside()) return { projects: [] };
    return file.read().catch(() => ({ projects: [] }));
  }

  return {
    loadProjectsIndex,
    updateProjectsIndex: file.update,
    async saveProjectsIndex(index) {
      // The stored content is ignored: the given index replaces it whole.
      await file.update(() => index);
    },
    // Each run of other characters becomes a single hyphen, so one at either end is all there is
    // to trim: " Bees & Honey! " turns into "-bees-honey-" and then "bees-honey".
    generateFolderName: (name) =>
      String(name)
        .toLowerCase()
        .replaceAll(/[^a-z0-9]+/g, '-')
        .replaceAll(/^-|-$/g, ''),
    ensureUniqueFolderName(base, projects) {
      const taken = new Set(projects.map(({ folderName }) => folderName));
      let name = base;
      // Suffixes count from 1 and are put behind `base`, not behind the last attempt.
      for (let suffix = 1; taken.has(name); suffix += 1) name = `${base}-${suffix}`;
      return name;
    },
    async getProjectById(id) {
      return (await loadProjectsIndex()).projects.find((project) => project.id === id) ?? null;
    },
  };
}
