import { existsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import type { Request } from 'express';
import { getDataFolders } from '#base/paths/data-root.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';

export type IdentityRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'errands'
  | 'lumoraConversations'
  | 'memoryManager'
  | 'resolvedPaths'
  | 'KESTRELBAY_ROOT'
  | 'writeMemo'
>;

export type ProfileFinder = ReturnType<typeof createProfileFinder>;

/** Finds whose identity a request is about: that of the profile it names, else that of the active one. */
export function createProfileFinder({ resolvedPaths, KESTRELBAY_ROOT }: IdentityRoutesContext) {
  const profiles = createProfileRegistry({ profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT });

  /** Null where there is no such folder. */
  function getProfileRoot(profileId: unknown): string | null {
    if (profileId) {
      const folder = profiles.resolveSelection(profileId);
      return folder.ok ? folder.path : null;
    }
    const { memoryPath } = resolvedPaths;
    return memoryPath && existsSync(dirname(memoryPath)) ? dirname(memoryPath) : null;
  }

  /** `profileId` stands in the query of a GET or DELETE, and in the body of a POST. */
  return function findProfile(
    req: Request,
    place: 'query' | 'body' = 'query',
    refusal = 'Profile not found',
  ) {
    const profileRoot = getProfileRoot(recordOf(req[place]).profileId);
    if (!profileRoot) throw new Refusal(404, refusal);
    return { profileRoot, profileId: basename(profileRoot) };
  };
}
