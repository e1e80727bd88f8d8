import { getDataFolders } from '#base/paths/data-root.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createProfileRegistry } from './profile-registry.js';

/** The id is missing in what earlier versions have written. */
export type ProfileMark = { profileId?: string };

export type OwnRecords = ReturnType<typeof createOwnRecords>;

/** For files that lie with the application and hold records of all profiles: people are told of their own alone. */
export function createOwnRecords({
  activeProfileId,
  KESTRELBAY_ROOT,
}: Pick<RouteContext, 'activeProfileId' | 'KESTRELBAY_ROOT'>) {
  const profilesRoot = getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT;
  const registry = createProfileRegistry({ profilesRoot });
  let isAlone: boolean | undefined;

  /** To be called with each record that is written. */
  function mark<Record extends object>(record: Record): Record & ProfileMark {
    return { ...record, profileId: activeProfileId };
  }

  function isOwn({ profileId }: ProfileMark): boolean {
    if (profileId !== undefined) return profileId === activeProfileId;
    // Reads all profiles, for which the start of the application need not wait.
    isAlone ??= registry.isOnlyPerson(activeProfileId);
    return isAlone;
  }

  /** Those of this profile, as they were before they were marked. */
  function pickOwn<Record extends ProfileMark>(records: readonly Record[]): Omit<Record, 'profileId'>[] {
    return records.filter(isOwn).map(({ profileId: _, ...record }) => record);
  }

  return { mark, isOwn, pickOwn };
}
