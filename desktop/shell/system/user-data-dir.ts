import { homedir } from 'node:os';
import { join } from 'node:path';

/** The operating system's place for an application's own data. */
export function findUserDataDir(name: string): string {
  const { env } = process;
  const home = homedir();
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', name);
  if (process.platform === 'win32') return join(env.APPDATA ?? join(home, 'AppData', 'Roaming'), name);
  return join(env.XDG_CONFIG_HOME || join(home, '.config'), name);
}
