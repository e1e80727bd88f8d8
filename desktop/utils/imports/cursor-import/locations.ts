import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

export const STATE_FILE = 'state.vscdb';

/** Where the editor keeps a folder for each workspace; null when it is not installed. */
export function resolveCursorWorkspaceRoot(): string | null {
  return ifThere(join(getUserFolder(), 'workspaceStorage'));
}

/** The database with the messages of all workspaces. */
export function resolveCursorGlobalDb(): string | null {
  return ifThere(join(getUserFolder(), 'globalStorage', STATE_FILE));
}

function getUserFolder(): string {
  const home = homedir();
  const base = {
    win32: () => process.env.APPDATA || join(home, 'AppData', 'Roaming'),
    darwin: () => join(home, 'Library', 'Application Support'),
  }[process.platform as string];
  return join(base?.() ?? join(home, '.config'), 'Cursor', 'User');
}

function ifThere(path: string): string | null {
  return existsSync(path) ? path : null;
}
