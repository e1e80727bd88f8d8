import { join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import { createProfileSelector } from '../profile-selector/profile-selector.js';
import type { ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { getMainWindow, type MainProcess } from './main-process.js';

/** Answers the profile of this run; opens the selector when none is remembered. */
export function createProfileChooser(main: MainProcess, maximizeMainWindow: () => void) {
  return function ensureActiveProfile(registry: ProfileRegistry): Promise<string> {
    const selector = createProfileSelector({
      shell: main.shell,
      settings: main.settings,
      registry,
      profilesRoot: getDataFolders(main.dataRoot).PROFILES_ROOT,
      pagePath: join(main.applicationDir, 'desktop', 'profile-selector', 'page', 'index.html'),
      getMainWindow: () => getMainWindow(main),
      maximizeMainWindow,
      debugLog: main.log.debugLog,
    });
    selector.registerRequests();
    return selector.ensureActiveProfile();
  };
}
