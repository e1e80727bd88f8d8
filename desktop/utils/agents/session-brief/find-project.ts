import { shortenPath } from '#base/paths/short-path.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { runAs } from '#store/privacy/audience.js';
import { lastNameOf, toProjectKey } from '#store/privacy/project-name.js';
import type { ProjectIndexUtils } from '../../canvas/projects/project-index-utils.js';
import { type CodeOrigin, findCodeOrigin, isInFolder, listFolders } from './code-folder.js';

type ProjectsSource = Pick<ProjectIndexUtils, 'loadProjectsIndex'>;

/** Each way in which projects are named, the surest first: how a project is called by it, and how somebody asks for it. */
const WAYS: [ofProject: (project: ProjectEntry) => string, ofAsked: (asked: string) => string][] = [
  [({ id }) => id, (asked) => asked],
  [({ name }) => toNameForm(name), toNameForm],
  [({ name }) => toNameForm(name), (asked) => toNameForm(lastNameOf(asked))],
  [({ name }) => toProjectKey(name), (asked) => toProjectKey(lastNameOf(asked))],
  // It keeps the first name of a project, as the folder of its code often does.
  [({ folderName = '' }) => toProjectKey(folderName), (asked) => toProjectKey(lastNameOf(asked))],
];

export type ProjectFinder = ReturnType<typeof createProjectFinder>;

/**
 * For the records and notes of one request, which name their project by an id, a name, or the folder that an agent has worked
 * in.
 */
export async function loadProjectFinder({ loadProjectsIndex }: ProjectsSource): Promise<ProjectFinder> {
  // With the private ones: what is meant for one of them must not go to another of a similar name.
  return createProjectFinder(await runAs('user', loadProjectsIndex));
}

export function createProjectFinder({ projects, deletedProjects = [] }: ProjectsIndex) {
  const ways = WAYS.map(([ofProject, ofAsked]) => {
    const known = new Map<string, ProjectEntry>();
    for (const project of projects) {
      const name = ofProject(project);
      // Of two that are called alike, agents may mean the private one.
      if (name && (project.isPrivate || !known.has(name))) known.set(name, project);
    }
    return (asked: string) => known.get(ofAsked(asked));
  });
  const deleted = new Map(deletedProjects.map((project) => [project.id, project]));
  const deletedNames = new Set(deletedProjects.map(({ name = '' }) => toProjectKey(name)).filter(Boolean));
  /** Many records name the same folder. */
  const codes = new Map<string, Promise<string>>();

  function find(asked: string): ProjectEntry | null {
    for (const look of ways) {
      const project = look(asked);
      if (project) return project;
    }
    return null;
  }

  /** Whether a project is named by the place of its code: "C/C++" can also be what the user calls it. */
  function isFolder(asked: string): boolean {
    return /[/\\]/.test(asked) && !ways.slice(0, 2).some((look) => look(asked));
  }

  /** What a path means: the part of a repository for which the user has a project of its own, else the whole repository. */
  function findCode(path: string): Promise<string> {
    const code = codes.get(path) ?? lookForCode(path);
    codes.set(path, code);
    return code;
  }

  async function lookForCode(path: string): Promise<string> {
    const origin = await findCodeOrigin(path);
    const whole = lastNameOf(origin.projectId);
    // Many a repository has a folder of its own name inside.
    const part = listFolders(origin).find((folder) => isProject(folder) && !isSame(folder, whole));
    return part ?? origin.projectId;
  }

  /** Also a deleted one, as what was noted there may still be kept from others. */
  function isProject(folder: string): boolean {
    return find(folder) !== null || deletedNames.has(toProjectKey(lastNameOf(folder)));
  }

  /**
   * Whether what belongs to the one belongs to the other, be it a project here, a deleted one, or code that only agents know.
   * Two folders of one name are two, as each of the user's clients may have a "backend".
   */
  function isSame(named: string, asked: string): boolean {
    if (isFolder(named) && isFolder(asked)) return isInFolder(named, asked);
    const names = identify(asked);
    return identify(named).some((name) => names.includes(name));
  }

  function identify(asked: string): string[] {
    const { name, folderName = '' } = deleted.get(asked) ?? {};
    const project = find(name ?? asked);
    if (project) return [project.id];
    return name ? [name, folderName].filter(Boolean).map(toProjectKey) : [toProjectKey(lastNameOf(asked))];
  }

  return { find, findCode, isFolder, isSame };
}

/**
 * The project that an agent works on. Agents seldom know its id, so they may also give its name or the folder that they
 * work in; without either it is the one that the user opened last. Null for one that whoever asks must not know of.
 */
export async function findProject(source: ProjectsSource, asked: string): Promise<ProjectEntry | null> {
  const { projects } = await source.loadProjectsIndex();
  if (asked) {
    const meant = (await loadProjectFinder(source)).find(asked);
    return projects.find(({ id }) => id === meant?.id) ?? null;
  }
  const [latest] = projects.filter(({ archived }) => !archived).sort((a, b) => openedMs(b) - openedMs(a));
  return latest ?? null;
}

/**
 * The id to keep something under, also of a private project: what agents write there stays as private as the project, whatever
 * becomes of it. What names no project is given back, for whoever refuses it.
 */
export async function findProjectId(source: ProjectsSource, asked: string): Promise<string> {
  return (asked && (await loadProjectFinder(source)).find(asked)?.id) || asked;
}

/**
 * What a record names as its project. For code that is its repository, also where a project is called like it: other
 * repositories may be, too, and have nothing to do with it.
 */
export async function findOrigin(source: ProjectsSource, asked: string): Promise<CodeOrigin> {
  const { find, isFolder } = await loadProjectFinder(source);
  return isFolder(asked) ? findCodeOrigin(asked) : { projectId: find(asked)?.id ?? asked, madeFrom: [] };
}

/** Names the projects of records, which know an id or, without a project here, the folder that an agent worked in. */
export async function loadProjectNames({ loadProjectsIndex }: ProjectsSource) {
  const { projects, deletedProjects = [] } = await loadProjectsIndex();
  const names = new Map([...deletedProjects, ...projects].map(({ id, name }) => [id, name]));
  return (projectId: string | null) =>
    // Of one that the user has had forgotten, there is nothing to say.
    projectId && (names.has(projectId) ? (names.get(projectId) ?? null) : shortenPath(projectId));
}

function openedMs({ lastOpenedAt = '' }: ProjectEntry): number {
  return Date.parse(lastOpenedAt) || 0;
}
