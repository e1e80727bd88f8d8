import { isStoreOpen } from '../../memory/open-memory-store.js';
import type { RouteContext } from '../../server/route-context.js';
import type { Settings } from '../../settings/settings.js';
import type { ProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type ProfileRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'errands'
  | 'getProfileDir'
  | 'memoryManager'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'writeText'
  | 'localInference'
  | 'clock'
  | 'KESTRELBAY_ROOT'
> & {
  settingsManager: Pick<Settings, 'getSettings' | 'readSettings' | 'saveSettings' | 'changeSettings'>;
  projectIndexUtils: Pick<RouteContext['projectIndexUtils'], 'loadProjectsIndex'>;
  desktopApp: Pick<RouteContext['desktopApp'], 'userDataDir' | 'version'>;
};

/** What the routes and the services of the profile share. */
export type ProfileServices = ProfileRoutesContext & { profileStore: ProfileStore };

/**
 * Has to be called before the first use of the store in a handler: it returns nothing when the
 * store is open and otherwise ends the request by throwing.
 */
export function requireMemoryStore(memoryManager: ProfileRoutesContext['memoryManager']): void {
  if (!isStoreOpen(memoryManager)) throw new Refusal(500, 'MemoryManager not available');
}
