import { existsSync, lstatSync, mkdirSync, writeFileSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { isMissing } from '#base/files/json-file.js';
import { readFolderSync } from '#base/files/read-folder.js';
import {
  type PathFailure,
  type PathResult,
  pathFailure,
  resolveChildWithoutLinks,
  resolveWithinRoot,
  revalidateWithinRoot,
  validatePathId,
} from '#base/paths/path-policy.js';
import { safeDisplayString } from './display-text.js';
import {
  changeProfileMetadata,
  type Profile,
  type ProfileType,
  readProfile,
  writeProfileMetadata,
} from './profile-metadata.js';

export type { Profile, ProfileType } from './profile-metadata.js';
export type ProfileRegistry = ReturnType<typeof createProfileRegistry>;

export const PROFILE_FOLDERS = ['projects', 'memories', 'vectors', 'logs', 'backups'];

/** The profiles are the folders of `profilesRoot`; every call looks at the disk again. */
export function createProfileRegistry({
  profilesRoot,
  clock = systemClock,
}: {
  profilesRoot: string;
  clock?: Clock;
}) {
  if (typeof profilesRoot !== 'string' || !isAbsolute(profilesRoot)) {
    throw new TypeError('profilesRoot must be an absolute path');
  }

  /** Throws when the folder is there but cannot be read: its owner would take that for the loss of all profiles. */
  function list(): Profile[] {
    const profiles: Profile[] = [];
    for (const id of listFolders(profilesRoot)) {
      const folder = resolveSelection(id);
      if (folder.ok) profiles.push(readProfile(folder.path, id));
    }
    return profiles;
  }

  /** The folder of a profile that exists. */
  function resolveSelection(id: unknown): PathResult {
    const folder = resolveFolder(id);
    if (!folder.ok || isPlainFolder(folder.path)) return folder;
    return pathFailure('profile_not_found', 'Profile directory does not exist');
  }

  /** File-system errors are thrown; what had been created by then stays. */
  async function create({
    id,
    name,
    type = 'human',
  }: {
    id: string;
    name?: string;
    type?: ProfileType;
  }): Promise<{ ok: true; id: string; path: string } | PathFailure> {
    const resolved = resolveFolder(id);
    if (!resolved.ok) return resolved;
    if (existsSync(resolved.path)) {
      return pathFailure('profile_exists', 'A profile with this identifier already exists');
    }
    const profileRoot = createFolder(resolved);
    if (!profileRoot.ok) return profileRoot;
    for (const folderName of PROFILE_FOLDERS) {
      const folder = createFolder(resolveWithinRoot(profileRoot.path, folderName));
      if (!folder.ok) return folder;
    }
    // Where it is missing later it was lost, and with it the knowledge of which projects are private.
    writeFileSync(join(profileRoot.path, 'projects_index.json'), '{ "projects": [] }\n');
    const now = new Date(clock.now()).toISOString();
    const written = await writeProfileMetadata(profileRoot.path, {
      name: safeDisplayString(name, 'User'),
      type: type === 'ai' ? 'ai' : 'human',
      createdAt: now,
      lastOpened: now,
    });
    if (!written.ok) return written;
    const created = resolveSelection(id);
    return created.ok ? { ok: true, id, path: created.path } : created;
  }

  /** Notes that the profile is in use from now on; its other metadata stays as it is. */
  async function markOpened(id: string): Promise<void> {
    const folder = resolveSelection(id);
    if (!folder.ok) return;
    const lastOpened = new Date(clock.now()).toISOString();
    await changeProfileMetadata(folder.path, (metadata) => ({ ...metadata, lastOpened }));
  }

  /** What no profile is named in belongs to this one then. AI partners have profiles, too. */
  function isOnlyPerson(id: string): boolean {
    try {
      const people = list().filter(({ type }) => type === 'human');
      return people.length === 1 && people[0]!.id === id;
    } catch {
      // There may be others.
      return false;
    }
  }

  function resolveFolder(id: unknown): PathResult {
    const valid = validatePathId(id);
    if (!valid.ok) return valid;
    return resolveChildWithoutLinks(
      profilesRoot,
      valid.value,
      pathFailure('profile_link_not_allowed', 'Profile directories cannot be filesystem links'),
    );
  }

  return { list, resolveSelection, create, markOpened, isOnlyPerson };
}

function listFolders(path: string): string[] {
  try {
    return readFolderSync(path)
      .filter((entry) => entry.isDirectory())
      .map((entry) => entry.name);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}

function isPlainFolder(path: string): boolean {
  try {
    return lstatSync(path).isDirectory();
  } catch {
    return false;
  }
}

function createFolder(resolved: PathResult): PathResult {
  if (!resolved.ok) return resolved;
  const folder = revalidateWithinRoot(resolved);
  // Other accounts of the machine have no business in a person's memories.
  if (folder.ok) mkdirSync(folder.path, { mode: 0o700 });
  return folder;
}
