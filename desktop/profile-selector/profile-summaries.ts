/*
 * Extends each profile of the registry with a keystone count and a change time, both read from the
 * profile's folder on every call. Trouble with either value falls back to 0 or null, so one
 * damaged profile does not cost the page its whole list.
 */
import { readFileSync, statSync } from 'node:fs';
import { parseJson } from '#base/files/parse-json.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { Profile, ProfileRegistry } from '../utils/system/profiles/profile-registry.js';

type ProfileSummary = Profile & {
  /** Approved keystones; 0 when their index cannot be read. */
  keystoneCount: number;
  /** When the profile's folder last changed. */
  lastActivity: string | null;
};

/** Opens no memory store: the page asks again after every change. */
export function summarizeProfiles(registry: ProfileRegistry): ProfileSummary[] {
  return registry.list().flatMap((profile) => {
    const folder = registry.resolveSelection(profile.id);
    // An empty array makes `flatMap` drop a profile whose folder cannot be resolved.
    if (!folder.ok) return [];
    return {
      ...profile,
      keystoneCount: countKeystones(folder.path),
      lastActivity: readChangeTime(folder.path),
    };
  });
}

function countKeystones(profileRoot: string): number {
  const index = resolveWithinRoot(profileRoot, 'memories/Keystone/keystone_index.json');
  if (!index.ok) return 0;
  try {
    const { approved } = recordOf(parseJson(readFileSync(index.path, 'utf8')));
    // `{"approved":[1,2,3]}` counts 3; anything but an array counts 0.
    return Array.isArray(approved) ? approved.length : 0;
  } catch {
    return 0;
  }
}

function readChangeTime(path: string): string | null {
  try {
    return statSync(path).mtime.toISOString();
  } catch {
    return null;
  }
}
