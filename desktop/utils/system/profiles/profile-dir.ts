import { resolveWithinRoot } from '#base/paths/path-policy.js';

/**
 * The folder in which the active profile's features keep their files. Before a profile is active it lies in the
 * application's own folder. It is not created here; throws when neither place can be resolved.
 */
export function createProfileDirGetter(userDataDir: string) {
  return function getProfileDir(): string {
    const activeProfileDir = process.env.KESTRELBAY_USER_DATA_DIR;
    if (activeProfileDir) {
      const inProfile = resolveWithinRoot(activeProfileDir, 'profile');
      if (inProfile.ok) return inProfile.path;
    }
    const inUserData = resolveWithinRoot(userDataDir, 'profile');
    if (!inUserData.ok) throw new Error(inUserData.error.message);
    return inUserData.path;
  };
}
