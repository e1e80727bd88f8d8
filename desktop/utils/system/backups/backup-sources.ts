/*
 * Works out whose data a backup run covers and where it lies. The active profile takes its places
 * from the running context, while each AI partner's places are built from the folder that the
 * profile registry finds for its id. The callers get one list and need not know the difference,
 * except that a partner has no settings file and no data root.
 */
import { join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import type { RouteContext } from '../../../server/route-context.js';
import { getPartnerships } from '../profiles/partnerships.js';
import { readProfile } from '../profiles/profile-metadata.js';
import { createProfileRegistry } from '../profiles/profile-registry.js';
import type { ProfilePlaces } from './backup-categories.js';

export type SourceContext = Pick<
  RouteContext,
  'KESTRELBAY_ROOT' | 'activeProfileId' | 'getProfileDir' | 'resolvedPaths' | 'settingsManager'
>;

/** A profile whose data a backup holds. */
export type BackupSource = { id: string; name: string; places: ProfilePlaces };

/** The active profile, then its AI partners: they have memories and notebooks of their own, which nobody else backs up. */
export function listBackupSources(context: SourceContext): [BackupSource, ...BackupSource[]] {
  const { KESTRELBAY_ROOT, activeProfileId, getProfileDir, resolvedPaths, settingsManager } = context;
  const registry = createProfileRegistry({ profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT });
  const partnerIds = getPartnerships(settingsManager)
    .filter(({ human }) => human === activeProfileId)
    .map(({ agent }) => agent);
  // Several partnerships may name the same agent, and the set keeps it from being backed up twice.
  const partners = [...new Set(partnerIds)].flatMap((id) => {
    const folder = registry.resolveSelection(id);
    // A partner whose folder cannot be resolved is left out without failing the rest.
    if (!folder.ok || id === activeProfileId) return [];
    const places = {
      projectsPath: join(folder.path, 'projects'),
      memoryPath: join(folder.path, 'memories'),
      profileDir: join(folder.path, 'profile'),
      settingsPath: null,
      dataRoot: null,
    };
    return [{ id, name: readProfile(folder.path, id).name, places }];
  });
  const own = {
    projectsPath: resolvedPaths.projectsPath,
    memoryPath: resolvedPaths.memoryPath,
    profileDir: getProfileDir(),
    settingsPath: settingsManager.getSettingsPath(),
    dataRoot: KESTRELBAY_ROOT,
  };
  // The active profile has to stay first: `backUpAll` takes the first entry as its own and reports
  // only that one's result.
  return [{ id: activeProfileId, name: activeProfileId, places: own }, ...partners];
}
