import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Settings } from '../../../settings/settings.js';

/** A data root of real files for tests, with settings beside its profiles. */
export function createTestProfiles() {
  // Canonical, as the paths are that the registry answers.
  const dataRoot = realpathSync(mkdtempSync(join(tmpdir(), 'profiles-')));
  const profilesRoot = join(dataRoot, 'users');
  const settings = new Settings({
    userDataDir: join(dataRoot, 'settings'),
    dataRoot,
    encryption: {
      encryptLocal: (text) => text,
      decryptLocal: (text) => text,
      unlockLocalKey: async () => {},
    },
  });

  async function reset(): Promise<void> {
    rmSync(profilesRoot, { recursive: true, force: true });
    mkdirSync(profilesRoot);
    await settings.resetSettings();
  }

  return { dataRoot, profilesRoot, settings, reset, remove: () => rmSync(dataRoot, { recursive: true }) };
}
