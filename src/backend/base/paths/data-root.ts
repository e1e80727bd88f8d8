import { homedir } from 'node:os';
import { join, posix, win32 } from 'node:path';

/** Folders directly under the data root that all profiles share. */
type DataFolders = {
  /** One folder per profile. */
  PROFILES_ROOT: string;
  /** Discovery files, the developer log and the import trackers. */
  LOGS_DIR: string;
  LOCAL_MODELS_DIR_PATH: string;
  /** Canvas flow templates. */
  TEMPLATES_DIR: string;
};

/**
 * The folder that holds everything except the settings. Main calls this once at start and hands the path on as
 * `KESTRELBAY_ROOT`; throws when the environment names a folder that is not absolute.
 */
export function resolveDataRoot(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
  home: string = homedir(),
): string {
  const path = platform === 'win32' ? win32 : posix;
  const chosen = env.KESTRELBAY_DATA_ROOT?.trim();
  if (chosen === undefined) {
    return path.join(platform === 'win32' ? path.parse(home).root : home, 'Kestrelbay');
  }
  // An empty value stops the start too: whoever set the variable does not want the default folder touched.
  if (!path.isAbsolute(chosen)) throw new Error('KESTRELBAY_DATA_ROOT must be an absolute path');
  return path.resolve(chosen);
}

export function getDataFolders(dataRoot: string): DataFolders {
  return {
    PROFILES_ROOT: join(dataRoot, 'users'),
    LOGS_DIR: join(dataRoot, 'logs'),
    LOCAL_MODELS_DIR_PATH: join(dataRoot, 'local-models'),
    TEMPLATES_DIR: join(dataRoot, 'templates'),
  };
}

/** The active profile's folder once the server start has published it, the data root before. */
export function getActiveDataRoot(dataRoot: string): string {
  return process.env.KESTRELBAY_USER_DATA_DIR || dataRoot;
}
