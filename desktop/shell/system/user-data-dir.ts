import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** The operating system's place for an application's own data. */
export function findUserDataDir(name: string): string {
  const { env } = process;
  const home = homedir();
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', name);
  if (process.platform === 'win32') return join(env.APPDATA ?? join(home, 'AppData', 'Roaming'), name);
  const settingsDir = env.XDG_CONFIG_HOME || join(home, '.config');
  const own = join(settingsDir, name);
  // Settings of other versions lie in a folder in small letters, which only Linux takes for another one.
  const other = join(settingsDir, name.toLowerCase());
  return !existsSync(own) && existsSync(other) ? other : own;
}
