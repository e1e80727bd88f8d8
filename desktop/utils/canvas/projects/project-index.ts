import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { toFileVersion } from '#base/files/file-version.js';
import { createJsonFile } from '#base/files/json-file.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { readAudienceFilter } from '#store/privacy/audience.js';
import {
  ensureUniqueFolderName,
  generateFolderName,
  migrateProjectsWithFolderNames,
  validateFolderName,
} from './folder-names.js';
import { addLostProjects } from './lost-projects.js';

export type ProjectIndex = ReturnType<typeof createProjectIndex>;

/**
 * The projects and categories of a profile, kept in one file. Change them with `updateProjectsIndex`: a load and a
 * later save undo whatever others have changed in between, and a load for programs outside lacks the private ones.
 */
export function createProjectIndex({ indexDir = activeProfileDir() }: { indexDir?: string } = {}) {
  const file = createJsonFile<ProjectsIndex>({
    path: join(indexDir, 'projects_index.json'),
    parse: parseProjectsIndex,
    // Each profile gets one when it is created.
    empty: () => ({ projects: [], followsLostIndex: true }),
    complete: (index) => addLostProjects(index, indexDir),
  });

  let known: { version: string; projects: readonly ProjectEntry[] } | undefined;

  async function loadProjectsIndex(): Promise<ProjectsIndex> {
    const index = await readIndex();
    const isTold = await readAudienceFilter(join(indexDir, 'memories'), indexDir);
    if (!isTold) return index;
    const { deletedPrivateIds: _, ...told } = index;
    const pickTold = <Named extends { id: string }>(list: readonly Named[]) =>
      list.filter(({ id: projectId }) => isTold({ projectId }));
    const projects = pickTold(index.projects);
    const deletedProjects = pickTold(index.deletedProjects ?? []);
    // The notes of a category are as private as the projects that share them.
    const shared = new Set(projects.flatMap(({ categories = [] }) => categories));
    const categories = index.categories?.filter(({ id }) => shared.has(id));
    return { ...told, projects, deletedProjects, ...(categories && { categories }) };
  }

  async function readIndex(): Promise<ProjectsIndex> {
    const index = await file.read();
    if (index.projects.every(({ folderName }) => folderName)) return index;
    // The names are needed also when they cannot be stored now; the next load finds the same ones.
    return updateProjectsIndex((current) => current).catch(() => withFolderNames(index));
  }

  /**
   * `change` may alter the index it is given, and must not use this index itself: that would wait for the change to
   * end. What it throws ends the change, and nothing is written.
   */
  function updateProjectsIndex(
    change: (index: ProjectsIndex) => ProjectsIndex | Promise<ProjectsIndex>,
  ): Promise<ProjectsIndex> {
    return file.update((index) => change(withFolderNames(index)));
  }

  async function saveProjectsIndex(index: ProjectsIndex): Promise<void> {
    await file.update(() => index);
  }

  async function getProjectById(id: string): Promise<ProjectEntry | null> {
    const isTold = await readAudienceFilter(join(indexDir, 'memories'), indexDir);
    if (isTold && !isTold({ projectId: id })) return null;
    const project = (await readKnownProjects()).find((each) => each.id === id);
    return project ? structuredClone(project) : null;
  }

  /** Reads the file again only once it has changed: a page full of pictures asks for the project of each. */
  async function readKnownProjects(): Promise<readonly ProjectEntry[]> {
    const version = toFileVersion(await stat(file.path).catch(() => undefined));
    if (!version || known?.version !== version) known = { version, projects: (await readIndex()).projects };
    return known.projects;
  }

  async function getProjectFolderName(id: string): Promise<string | null> {
    const project = await getProjectById(id);
    return project && (project.folderName || project.id);
  }

  return {
    loadProjectsIndex,
    updateProjectsIndex,
    saveProjectsIndex,
    getProjectById,
    getProjectFolderName,
    generateFolderName,
    ensureUniqueFolderName,
    validateFolderName,
    migrateProjectsWithFolderNames,
  };
}

function activeProfileDir(): string {
  return process.env.KESTRELBAY_USER_DATA_DIR || join(homedir(), 'kestrelbay');
}

function parseProjectsIndex(value: unknown): ProjectsIndex {
  if (!isRecord(value) || !Array.isArray(value.projects)) throw new Error('Not a project index');
  return { ...value, projects: value.projects.filter(hasId).map(withName) };
}

/** Without an id a project cannot be opened; everything else may be missing. */
function hasId(value: unknown): value is ProjectEntry {
  return isRecord(value) && typeof value.id === 'string';
}

function withName(project: ProjectEntry): ProjectEntry {
  const { id, name, folderName } = project;
  return typeof name === 'string' ? project : { ...project, name: folderName || id };
}

function withFolderNames(index: ProjectsIndex): ProjectsIndex {
  return { ...index, projects: migrateProjectsWithFolderNames(index).projects };
}
