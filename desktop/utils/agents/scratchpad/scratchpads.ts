import { join } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { type PathProof, type PathResult, resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ScratchEntry } from '#shared/agents/agent-records.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { isOutside } from '#store/privacy/audience.js';
import { lastNameOf, toProjectKey } from '#store/privacy/project-name.js';
import type { RouteContext } from '../../../server/route-context.js';
import { hashShortly } from '../claude-code-export/short-hash.js';
import { findCodeFolder } from '../session-brief/code-folder.js';
import { findProject, findProjectId, loadProjectFinder } from '../session-brief/find-project.js';
import { openRepositoryNotes, readRepositoryPath, withEarlierNotes } from './repository-notes.js';
import { openScratchpad, type Scratchpad } from './scratchpad.js';

export type ScratchpadServices = Pick<RouteContext, 'resolvedPaths' | 'clock'> & {
  projectIndexUtils: Pick<
    RouteContext['projectIndexUtils'],
    'loadProjectsIndex' | 'getProjectWorkspaceResolution'
  >;
};

const SCRATCHPAD_DIR = '.scratchpad';
/** How the list of all notes names a folder that belongs to no project: a mere "api" could also be a repository's. */
const LISTED_FOLDER = /^([^/\\]+)@([\da-f]{16})?$/;

type Place = {
  projectId?: unknown;
  /** In its place, what an agent calls its project: a name or the folder of its code, also of one that is unknown here. */
  folder?: unknown;
};

/** One scratchpad for all work, and one for each project. */
export function createScratchpads({ resolvedPaths, projectIndexUtils, clock }: ScratchpadServices) {
  async function open({ projectId, folder }: Place = {}): Promise<Scratchpad> {
    return folder ? openFolder(String(folder)) : openPlace(await findProjectFolder(projectId));
  }

  function openPlace(place: PathResult) {
    if (!place.ok) throw new Error(place.error.message);
    return openScratchpad(place, clock);
  }

  async function openFolder(asked: string): Promise<Scratchpad> {
    const [, name, digest] = LISTED_FOLDER.exec(asked) ?? [];
    if (name) return openPlace(findUnknownFolder(name, digest));
    const project = await findProject(projectIndexUtils, asked);
    const shared = await findSharedFolder(project, asked);
    const repository = project?.id === asked ? null : await findRepository(asked);
    if (!repository) return openPlace(shared);
    const place = findRepositoryFolder(repository);
    if (!place.ok) return openPlace(place);
    const own = openRepositoryNotes(place, repository, clock);
    return shared.ok ? withEarlierNotes(own, openPlace(shared)) : own;
  }

  /** Where the notes lie of all who give no more than a name, and those of earlier versions. */
  async function findSharedFolder(project: ProjectEntry | null, asked: string): Promise<PathResult> {
    // Agents hear nothing of a private one. What they note on code of its name stays apart, where they find it again.
    if (!project || (project.isPrivate && project.id !== asked)) {
      return findUnknownFolder(lastNameOf(asked));
    }
    const place = await findProjectFolder(project.id);
    if (place.ok && !project.isPrivate) await bringNotes(project, place);
    return place;
  }

  /** The path of the code that is meant, also by a name where only one repository is called so. */
  async function findRepository(asked: string): Promise<string | null> {
    const { find, isFolder } = await loadProjectFinder(projectIndexUtils);
    if (isFolder(asked)) return findCodeFolder(asked);
    return find(asked)?.isPrivate ? null : findOnlyRepository(asked);
  }

  async function findOnlyRepository(name: string): Promise<string | null> {
    const beginning = `${toFolderName(name)}@`;
    const [only, ...others] = (await listUnknownFolders()).filter(
      ({ id }) => id.startsWith(beginning) && id !== beginning,
    );
    return others.length === 0 ? (only?.path ?? null) : null;
  }

  function findRepositoryFolder(path: string): PathResult {
    return findUnknownFolder(lastNameOf(path), hashShortly(path));
  }

  /** For code that is no project here. With a digest of its path, as repositories may have folders of one name. */
  function findUnknownFolder(name: string, digest?: string): PathResult {
    const folder = [toFolderName(name), ...(digest ? [digest] : [])].join('@');
    return resolveWithinRoot(resolvedPaths.memoryPath, join(SCRATCHPAD_DIR, folder));
  }

  /** Agents may have worked on the code before the user has made a project of it. */
  async function bringNotes({ id, name, folderName = '' }: ProjectEntry, place: PathProof): Promise<void> {
    const { find } = await loadProjectFinder(projectIndexUtils);
    for (const known of [name, folderName].map(toProjectKey)) {
      // It may be the name of another project by now, also of one that agents know nothing of.
      if (!known || find(known)?.id !== id) continue;
      const earlier = findUnknownFolder(known);
      if (earlier.ok) await openScratchpad(earlier, clock).moveTo(place);
    }
  }

  /**
   * Before a project is deleted: agents go on with its code, and look for their notes there. Those of a private one go with its
   * files, or anybody could read them. Should the deletion fail, they come back by themselves.
   */
  async function leaveNotes({ id, name, isPrivate }: ProjectEntry): Promise<void> {
    const [place, later] = [await findProjectFolder(id), findUnknownFolder(name)];
    if (!isPrivate && place.ok && later.ok) await openScratchpad(place, clock).moveTo(later);
  }

  /** For a deleted project of which nothing is to stay, neither what agents have noted on its code without knowing of it. */
  async function eraseLeftNotes({ name = '', folderName = '' }: Partial<ProjectEntry>): Promise<void> {
    const { find } = await loadProjectFinder(projectIndexUtils);
    for (const known of [name, folderName].map(toProjectKey)) {
      // By now, they may be another project's. Without a name, the folder would be that of all notes.
      if (!known || find(known)) continue;
      const repository = await findOnlyRepository(known);
      const left = [findUnknownFolder(known), ...(repository ? [findRepositoryFolder(repository)] : [])];
      for (const folder of left) if (folder.ok) await openScratchpad(folder, clock).erase();
    }
  }

  async function findProjectFolder(project: unknown): Promise<PathResult> {
    if (!project) return resolveWithinRoot(resolvedPaths.memoryPath, SCRATCHPAD_DIR);
    const id = await findProjectId(projectIndexUtils, String(project));
    const workspace = await projectIndexUtils.getProjectWorkspaceResolution(id, resolvedPaths.projectsPath);
    return workspace.ok ? resolveWithinRoot(workspace.path, SCRATCHPAD_DIR) : workspace;
  }

  /** The notes of all scratchpads, newest change first. */
  async function listAll(): Promise<ScratchEntry[]> {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const ofProjects = projects.map(async ({ id, name }) => {
      // A project whose folder is gone must not hide the notes of the others.
      const entries = await open({ folder: id }).then(
        (scratchpad) => scratchpad.list(),
        () => [],
      );
      return entries.map((entry) => ({ ...entry, project: { id, name } }));
    });
    const lists = await Promise.all([open().then((scratchpad) => scratchpad.list()), ...ofProjects]);
    // Only now, as some may have gone with a project. One may be called like a private one.
    const folders = isOutside() ? [] : await listUnknownFolders();
    const others = await Promise.all(
      folders.map(async ({ id, name, path }) => {
        const entries = await (await open({ folder: id })).list();
        return entries.map((entry) => ({ ...entry, project: { id, name: path ?? name } }));
      }),
    );
    return [...lists, ...others].flat().sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
  }

  async function listUnknownFolders() {
    const folder = await findProjectFolder(null);
    const entries = folder.ok ? await readFolder(folder.path).catch(() => []) : [];
    const names = entries.filter((entry) => entry.isDirectory()).map(({ name }) => name);
    return Promise.all(
      names.map(async (folderName) => {
        const [name = '', digest] = folderName.split('@');
        const place = digest ? findUnknownFolder(name, digest) : null;
        const path = place?.ok ? await readRepositoryPath(place) : null;
        return { id: digest ? folderName : `${folderName}@`, name, path };
      }),
    );
  }

  return { open, listAll, leaveNotes, eraseLeftNotes };
}

function toFolderName(name: string): string {
  return toPortableFileName(toProjectKey(name));
}
