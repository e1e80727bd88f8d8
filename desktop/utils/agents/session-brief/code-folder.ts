import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join, relative, resolve } from 'node:path';
import { findRealPath, pathEqual } from '#base/paths/canonical-path.js';
import { expandTilde, isFullPath, shortenPath } from '#base/paths/short-path.js';
import { isSameName } from '#shared/texts/same-name.js';
import { projectMark } from '#store/privacy/marked-record.js';
import { toProjectKey } from '#store/privacy/project-name.js';
import { noteFolder, recallFolder } from './seen-folders.js';

const WINDOWS_PATH = /^[a-z]:/i;
const NETWORK_PATH = /^[\\/]{2}/;
/** What a worktree has in place of the folder `.git`. */
const WORKTREE = /^gitdir: (.+?)(?:[\\/]\.[^\\/]+)?[\\/]worktrees[\\/][^\\/]+\s*$/;

/** Where a record belongs. */
export type CodeOrigin = {
  /** The repository. */
  projectId: string;
  /** The folder in it that was worked in, and those above that one: the user may have a project for each, also a private one. */
  madeFrom: string[];
};

type Place = {
  repository: string;
  /** The folder itself, in the repository. */
  folder: string;
};

/**
 * The repository that a path means, in the one form in which records name it: the closest folder with `.git`, of a worktree the
 * one that it belongs to, and without either the folder itself. Links are followed, and "~" is the user's own folder on each of
 * their computers. What was moved since a record named it has its new place.
 */
export async function findCodeOrigin(path: string): Promise<CodeOrigin> {
  const full = expandTilde(path);
  // Folders of a virtual machine are not to be looked for here, and a network could ask for a password.
  const isHere = isFullPath(path) && isAbsolute(full) && !NETWORK_PATH.test(full);
  const home = await findRealPath(homedir()).catch(homedir);
  const place = isHere && (await findPlace(resolve(full), home));
  if (!place) return { projectId: shortenPath(path), madeFrom: [] };
  const { repository, folder } = place;
  const projectId = shortenPath(repository, home);
  await noteFolder(repository, projectId);
  const madeFrom: string[] = [];
  for (let part = folder; part !== repository; part = dirname(part)) {
    madeFrom.push(projectMark(shortenPath(part, home)));
  }
  return { projectId, madeFrom };
}

/** The folders that a record was made in: the one that was worked in first, its repository last. */
export function listFolders({ projectId, madeFrom = [] }: Partial<CodeOrigin>): string[] {
  if (!projectId) return [];
  const beginning = projectMark('');
  const parts = madeFrom.filter((mark) => mark.startsWith(`${beginning}${projectId}/`));
  return [...parts.map((mark) => mark.slice(beginning.length)), projectId];
}

/** Whether code lies in a folder or below it. What is no full path is compared by the folders that both name. */
export function isInFolder(path: string, folder: string): boolean {
  if (!isFullPath(path) || !isFullPath(folder)) return endsAlike(path, folder);
  const [inner, outer] = [path, folder].map((each) => shortenPath(each)) as [string, string];
  const isSame = WINDOWS_PATH.test(inner) ? isSameName : pathEqual;
  const rest = inner.slice(outer.length);
  return isSame(inner.slice(0, outer.length), outer) && (rest === '' || rest.startsWith('/'));
}

function endsAlike(path: string, other: string): boolean {
  const [names, others] = [path, other].map((each) =>
    each.split(/[/\\]/).filter(Boolean).map(toProjectKey).reverse(),
  ) as [string[], string[]];
  return names.every((name, place) => place >= others.length || name === others[place]);
}

async function findPlace(path: string, home: string): Promise<Place | null> {
  const folder = await findRealPath(path).catch(() => null);
  if (folder) return (await findRepository(folder, home)) ?? { repository: folder, folder };
  // It is gone: what lay there is where the closest folder above it lies by now, or belongs to.
  for (let above = path; above !== dirname(above); above = dirname(above)) {
    const rest = relative(above, path);
    const real = await findRealPath(above).catch(() => null);
    if (real) {
      const place = await findRepository(real, home);
      return place && { ...place, folder: join(place.folder, rest) };
    }
    const seen = await recallFolder(shortenPath(above, home));
    if (seen) return seen.path ? findPlace(join(seen.path, rest), home) : null;
  }
  return null;
}

/** Null for code that lies in none. */
async function findRepository(path: string, home: string): Promise<Place | null> {
  // Some keep their settings under version control, which makes no repository of all that they have.
  for (let folder = path; folder !== home && folder !== dirname(folder); folder = dirname(folder)) {
    const text = await readFile(join(folder, '.git'), 'utf8').catch(({ code }) => code);
    if (text === 'ENOENT' || text === 'ENOTDIR') continue;
    const main = WORKTREE.exec(text)?.[1];
    if (!main) return { repository: folder, folder: path };
    const repository = resolve(folder, main);
    await noteFolder(repository, shortenPath(folder, home));
    return { repository, folder: join(repository, relative(folder, path)) };
  }
  return null;
}
