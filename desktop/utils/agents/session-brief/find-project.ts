import type { ProjectEntry } from '#shared/projects/projects.js';
import { lastNameOf, toProjectKey } from '#store/privacy/project-name.js';
import type { ProjectIndexUtils } from '../../canvas/projects/project-index-utils.js';

/**
 * The project that an agent works on. Agents seldom know its id, so they may also give its name or the folder that they
 * work in; without either it is the one that the user opened last.
 */
export async function findProject(
  { loadProjectsIndex }: Pick<ProjectIndexUtils, 'loadProjectsIndex'>,
  asked: string,
): Promise<ProjectEntry | null> {
  const { projects } = await loadProjectsIndex();
  if (asked) {
    const name = toProjectKey(lastNameOf(asked));
    const isNamed = (project: ProjectEntry) =>
      [project.name, project.folderName ?? ''].some((own) => name !== '' && toProjectKey(own) === name);
    return projects.find(({ id }) => id === asked) ?? projects.find(isNamed) ?? null;
  }
  const [latest] = projects.filter(({ archived }) => !archived).sort((a, b) => openedMs(b) - openedMs(a));
  return latest ?? null;
}

/** The id to keep something under. What names no project is given back, for whoever refuses it. */
export async function findProjectId(
  projects: Pick<ProjectIndexUtils, 'loadProjectsIndex'>,
  asked: string,
): Promise<string> {
  return (asked && (await findProject(projects, asked))?.id) || asked;
}

/** Names the projects of records, which know an id or, without a project here, the folder that an agent worked in. */
export async function loadProjectNames({ loadProjectsIndex }: Pick<ProjectIndexUtils, 'loadProjectsIndex'>) {
  const { projects } = await loadProjectsIndex();
  const names = new Map(projects.map(({ id, name }) => [id, name]));
  return (projectId: string | null) => projectId && (names.get(projectId) ?? lastNameOf(projectId));
}

function openedMs({ lastOpenedAt = '' }: ProjectEntry): number {
  return Date.parse(lastOpenedAt) || 0;
}
