import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { findUserDataDir } from '../../shell/system/user-data-dir.js';

/** The built application opens this profile at its next start, and finds nothing else of whoever measures. */
export function selectProfile(profileDir: string) {
  const dataRoot = resolve(profileDir, '..', '..');
  const home = join(dataRoot, 'home');
  Object.assign(process.env, {
    KESTRELBAY_DATA_ROOT: dataRoot,
    HOME: home,
    USERPROFILE: home,
    APPDATA: home,
    XDG_CONFIG_HOME: home,
  });
  const userDataDir = findUserDataDir('Kestrelbay');
  mkdirSync(userDataDir, { recursive: true });
  writeFileSync(
    join(userDataDir, 'settings.json'),
    // What a start brings along by itself would be measured as well.
    JSON.stringify({ activeProfileId: basename(profileDir), autoProcessOnStartup: false }),
  );
}
