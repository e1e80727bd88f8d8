import { join } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { type PathProof, type PathResult, resolveWithinRoot } from '#base/paths/path-policy.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { lastNameOf, toProjectKey } from '#store/privacy/project-name.js';
import { hashShortly } from '../claude-code-export/short-hash.js';
import type { ProjectFinder } from '../session-brief/find-project.js';
import { readRepositoryPath } from './repository-notes.js';

export const SCRATCHPAD_DIR = '.scratchpad';

export type NoteFolder = {
  /** How the list of all notes names it: a mere "api" could also be a project. */
  id: string;
  name: string;
  place: PathProof;
  /** The repository that the notes are on, as it lies now. Null where they are kept by a name alone. */
  repository: string | null;
  /** That of a place where the repository lay before, or of a part of it. */
  isFormer: boolean;
};

/** Where the notes on code lie that is no project here. Repositories may have folders of one name, so a digest tells their paths. */
export function createNoteFolders(memoryPath: string) {
  function find(name: string, digest?: string): PathResult {
    const folder = [toPortableFileName(toProjectKey(name)), ...(digest ? [digest] : [])].join('@');
    return resolveWithinRoot(memoryPath, join(SCRATCHPAD_DIR, folder));
  }

  const findOfRepository = (path: string) => find(lastNameOf(path), hashShortly(path));

  async function list(finder: ProjectFinder): Promise<NoteFolder[]> {
    const all = resolveWithinRoot(memoryPath, SCRATCHPAD_DIR);
    const entries = all.ok ? await readFolder(all.path).catch(() => []) : [];
    const found = entries.filter((entry) => entry.isDirectory()).map((entry) => describe(entry.name, finder));
    return (await Promise.all(found)).filter((folder) => folder !== null);
  }

  async function describe(folderName: string, { findCode }: ProjectFinder): Promise<NoteFolder | null> {
    const [name = '', digest] = folderName.split('@');
    const place = find(name, digest);
    if (!place.ok) return null;
    const path = digest ? await readRepositoryPath(place) : null;
    const repository = path && (await findCode(path));
    const isFormer = repository !== null && hashShortly(repository) !== digest;
    return { id: digest ? folderName : `${folderName}@`, name, place, repository, isFormer };
  }

  return { find, findOfRepository, list };
}
