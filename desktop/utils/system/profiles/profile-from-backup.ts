import { existsSync, lstatSync, mkdirSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { resolveWithinRoot, validatePathId } from '#base/paths/path-policy.js';
import { randomId } from '#shared/values/random-id.js';
import { type ImportSummary, importBackupAsProfile } from './backup-extraction.js';
import { readProfile, writeProfileMetadata } from './profile-metadata.js';
import { PROFILE_FOLDERS } from './profile-registry.js';
import { slugFromName } from './profile-slug.js';

type ImportedProfile = ImportSummary & { id: string; name: string };

/** The leading dot keeps an unfinished import from ever being listed as a profile. */
const STAGING_PREFIX = '.import-';

/** On Windows a folder gets no other name while a virus scanner reads in it, and a whole profile is new to it. */
const SCANNER_PATIENCE_MS = 60_000;

/**
 * Makes a new profile of a backup. It is built in a hidden folder and renamed into place last, so the user finds a
 * whole profile or none, and no existing one is touched.
 */
export async function createProfileFromBackup({
  archivePath,
  name,
  profilesRoot,
  clock = systemClock,
}: {
  archivePath: string;
  name: string;
  profilesRoot: string;
  clock?: Clock;
}): Promise<ImportedProfile> {
  if (!archivePath || !existsSync(archivePath)) throw new Error('That backup file is no longer available');
  const displayName = name.trim() || 'Imported profile';
  // A name that cannot be used is refused now and not after minutes of extraction.
  chooseProfileId(name, profilesRoot);

  const staging = join(profilesRoot, `${STAGING_PREFIX}${randomId(8)}`);
  try {
    const summary = await importBackupAsProfile({ archivePath, profileRoot: staging });
    await completeProfile(staging, displayName, basename(archivePath), new Date(clock.now()).toISOString());
    const id = chooseProfileId(name, profilesRoot);
    await rename(staging, join(profilesRoot, id), { patienceMs: SCANNER_PATIENCE_MS });
    return { id, name: displayName, ...summary };
  } catch (error) {
    await rm(staging, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

/** Removes what an import left behind when the application was ended in the middle of it. */
export async function removeAbandonedImports(profilesRoot: string): Promise<void> {
  const abandoned = readdirSync(profilesRoot).filter((name) => name.startsWith(STAGING_PREFIX));
  await Promise.all(abandoned.map((name) => rm(join(profilesRoot, name), { recursive: true, force: true })));
}

async function completeProfile(
  profileRoot: string,
  name: string,
  importedFrom: string,
  now: string,
): Promise<void> {
  for (const folderName of PROFILE_FOLDERS) {
    const folder = resolveWithinRoot(profileRoot, folderName);
    if (folder.ok && !existsSync(folder.path)) mkdirSync(folder.path);
  }
  const written = await writeProfileMetadata(profileRoot, {
    name,
    // A partner must come back as one.
    type: readProfile(profileRoot, '').type,
    createdAt: now,
    lastOpened: now,
    importedFrom,
    importedAt: now,
  });
  if (!written.ok) throw new Error('Could not write profile metadata');
}

function chooseProfileId(name: string, profilesRoot: string): string {
  const slug = slugFromName(name) || 'imported';
  // Not `existsSync`, which overlooks a dangling link.
  const isTaken = lstatSync(join(profilesRoot, slug), { throwIfNoEntry: false }) !== undefined;
  const id = validatePathId(isTaken ? `${slug}-${randomId(6).toLowerCase()}` : slug);
  if (!id.ok) throw new Error(id.error.message);
  return id.value;
}
