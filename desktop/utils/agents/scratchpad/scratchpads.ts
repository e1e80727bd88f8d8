import { type PathResult, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ScratchEntry } from '#shared/agents/agent-records.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { lastNameOf, toProjectKey } from '#store/privacy/project-name.js';
import type { RouteContext } from '../../../server/route-context.js';
import {
  findProject,
  findProjectId,
  loadProjectFinder,
  type ProjectFinder,
} from '../session-brief/find-project.js';
import { createNoteFolders, type NoteFolder, SCRATCHPAD_DIR } from './note-folders.js';
import { openRepositoryNotes, withOtherNotes } from './repository-notes.js';
import { openScratchpad, type Scratchpad } from './scratchpad.js';

export type ScratchpadServices = Pick<RouteContext, 'resolvedPaths' | 'clock'> & {
  projectIndexUtils: Pick<
    RouteContext['projectIndexUtils'],
    'loadProjectsIndex' | 'getProjectWorkspaceResolution'
  >;
};

/** How the list of all notes names a folder that belongs to no project: a mere "api" could also be a repository's. */
const LISTED_FOLDER = /^([^/\\]+)@([\da-f]{16})?$/;

type Place = {
  projectId?: unknown;
  /** In its place, what an agent calls its project: a name or the folder of its code, also of one that is unknown here. */
  folder?: unknown;
};

type NoteOnCode = ScratchEntry & Required<Pick<ScratchEntry, 'project'>>;

/** The folders of notes as they are now. */
type KnownNotes = {
  finder: ProjectFinder;
  folders: NoteFolder[];
  /** The only repository with notes that is called like what is asked for. None where that may be a private project. */
  findNamesake: (asked: string) => string | undefined;
};

/** One scratchpad for all work, and one for each project. */
export function createScratchpads({ resolvedPaths, projectIndexUtils, clock }: ScratchpadServices) {
  const noteFolders = createNoteFolders(resolvedPaths.memoryPath);

  async function open({ projectId, folder }: Place = {}): Promise<Scratchpad> {
    if (folder) return openFolder(String(folder));
    const id = await findProjectId(projectIndexUtils, String(projectId || ''));
    return openNamed(textOf(projectId), await findProjectFolder(id));
  }

  function openPlace(place: PathResult) {
    if (!place.ok) throw new Error(place.error.message);
    return openScratchpad(place, clock);
  }

  async function openFolder(asked: string): Promise<Scratchpad> {
    const finder = await loadProjectFinder(projectIndexUtils);
    if (finder.isFolder(asked)) return openRepository(await finder.findCode(asked));
    const [, name, digest] = LISTED_FOLDER.exec(asked) ?? [];
    if (!name) return openNamed(asked, await findSharedFolder(asked));
    if (!digest) return openNamed(name, noteFolders.find(name));
    const listed = (await noteFolders.list(finder)).find(({ id }) => id === asked);
    if (listed?.repository && !listed.isFormer) return openRepository(listed.repository);
    return openPlace(noteFolders.find(name, digest));
  }

  /** What is noted by a name is one with the notes on the only repository that is called so. */
  async function openNamed(name: string, place: PathResult, given?: KnownNotes): Promise<Scratchpad> {
    const notes = openPlace(place);
    if (!name) return notes;
    const known = given ?? (await loadKnownNotes());
    const repository = known.findNamesake(name);
    if (!repository) return notes;
    return withOtherNotes(notes, await openOwnNotes(repository, known), { isOne: true });
  }

  async function openRepository(path: string): Promise<Scratchpad> {
    const known = await loadKnownNotes();
    const own = await openOwnNotes(path, known);
    const shared = await findSharedFolder(path);
    if (!shared.ok) return own;
    return withOtherNotes(own, openPlace(shared), { isOne: known.findNamesake(path) === path });
  }

  async function openOwnNotes(path: string, { folders }: KnownNotes): Promise<Scratchpad> {
    const place = noteFolders.findOfRepository(path);
    if (!place.ok) return openPlace(place);
    const notes = openRepositoryNotes(place, path, clock);
    for (const { isFormer, repository, place: former } of folders) {
      if (isFormer && repository === path) await notes.takeFrom(former);
    }
    return notes;
  }

  async function loadKnownNotes(): Promise<KnownNotes> {
    const finder = await loadProjectFinder(projectIndexUtils);
    const folders = await noteFolders.list(finder);
    const repositories = [...new Set(folders.flatMap(({ repository }) => repository ?? []))];
    function findNamesake(asked: string): string | undefined {
      const project = finder.find(asked);
      if (project?.isPrivate) return undefined;
      const name = project?.id ?? lastNameOf(asked);
      const [only, ...others] = repositories.filter((path) => finder.isSame(path, name));
      return others.length === 0 ? only : undefined;
    }
    return { finder, folders, findNamesake };
  }

  /** Where the notes lie of all who give no more than a name, and those of earlier versions. */
  async function findSharedFolder(asked: string): Promise<PathResult> {
    const project = await findProject(projectIndexUtils, asked);
    // Agents hear nothing of a private one. What they note on code of its name stays apart, where they find it again.
    if (!project || (project.isPrivate && project.id !== asked)) return noteFolders.find(lastNameOf(asked));
    return gatherNotes(project, await loadProjectFinder(projectIndexUtils));
  }

  /** Agents may have worked on the code before the user has made a project of it. */
  async function gatherNotes(project: ProjectEntry, { find }: ProjectFinder): Promise<PathResult> {
    const { id, name, folderName = '', isPrivate } = project;
    const place = await findProjectFolder(id);
    if (!place.ok || isPrivate) return place;
    for (const known of [name, folderName].map(toProjectKey)) {
      // It may be the name of another project by now, also of one that agents know nothing of.
      if (!known || find(known)?.id !== id) continue;
      const earlier = noteFolders.find(known);
      if (earlier.ok) await openScratchpad(earlier, clock).moveTo(place);
    }
    return place;
  }

  /**
   * Before a project is deleted: agents go on with its code, and look for their notes there. Those of a private one go with its
   * files, or anybody could read them. Should the deletion fail, they come back by themselves.
   */
  async function leaveNotes({ id, name, isPrivate }: ProjectEntry): Promise<void> {
    const [place, later] = [await findProjectFolder(id), noteFolders.find(name)];
    if (!isPrivate && place.ok && later.ok) await openScratchpad(place, clock).moveTo(later);
  }

  /**
   * For a deleted project of which nothing is to stay, neither what agents have noted by its name. A repository that is called so
   * may have nothing to do with it.
   */
  async function eraseLeftNotes({ name = '', folderName = '' }: Partial<ProjectEntry>): Promise<void> {
    const { find } = await loadProjectFinder(projectIndexUtils);
    for (const known of [name, folderName].map(toProjectKey)) {
      // By now, they may be another project's. Without a name, the folder would be that of all notes.
      if (!known || find(known)) continue;
      const left = noteFolders.find(known);
      if (left.ok) await openScratchpad(left, clock).erase();
    }
  }

  async function findProjectFolder(id: string): Promise<PathResult> {
    if (!id) return resolveWithinRoot(resolvedPaths.memoryPath, SCRATCHPAD_DIR);
    const workspace = await projectIndexUtils.getProjectWorkspaceResolution(id, resolvedPaths.projectsPath);
    return workspace.ok ? resolveWithinRoot(workspace.path, SCRATCHPAD_DIR) : workspace;
  }

  /** The notes of all scratchpads, newest change first. */
  async function listAll(): Promise<ScratchEntry[]> {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const known = await loadKnownNotes();
    const ofProjects = projects.map(async (project) => {
      const { id, name } = project;
      // A project whose folder is gone must not hide the notes of the others.
      const entries = await gatherNotes(project, known.finder)
        .then((place) => openNamed(id, place, known))
        .then((scratchpad) => scratchpad.list())
        .catch(() => []);
      return entries.map((entry) => ({ ...entry, project: { id, name } }));
    });
    const lists = await Promise.all([open().then((scratchpad) => scratchpad.list()), ...ofProjects]);
    // Only now, as some may have gone with a project.
    return [...lists.flat(), ...(await listOthers())].sort(
      (a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt),
    );
  }

  /** Those on code that is no project here. */
  async function listOthers(): Promise<ScratchEntry[]> {
    // One may be called like a private one.
    if (isOutside()) return [];
    const { finder, folders, findNamesake } = await loadKnownNotes();
    const lists = folders.map(async (folder) => {
      const { name, repository, isFormer } = folder;
      const isOne = !isFormer && findNamesake(repository ?? name) !== undefined;
      if (!isOne) return listFolder(folder);
      // They are listed once: with the project, else with the repository.
      if (repository) return finder.find(repository) ? [] : listFolder(folder, joinNamed(folder));
      return finder.find(name) ? listFolder(folder) : [];
    });
    return (await Promise.all(lists)).flat();
  }

  function joinNamed({ name, place }: NoteFolder): Scratchpad {
    return withOtherNotes(openScratchpad(place, clock), openPlace(noteFolders.find(name)), { isOne: true });
  }

  /** What has been noted on repositories by their paths. */
  async function listOfRepositories(): Promise<NoteOnCode[]> {
    const all = await noteFolders.list(await loadProjectFinder(projectIndexUtils));
    const folders = all.filter(({ repository }) => repository);
    return (await Promise.all(folders.map((folder) => listFolder(folder)))).flat();
  }

  async function listFolder(
    { id, name, place, repository }: NoteFolder,
    notes: Scratchpad = openScratchpad(place, clock),
  ): Promise<NoteOnCode[]> {
    const project = { id, name: repository ?? name };
    return (await notes.list()).map((entry) => ({ ...entry, project }));
  }

  return { open, listAll, listOfRepositories, leaveNotes, eraseLeftNotes };
}
