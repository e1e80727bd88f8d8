import type { BoundApiOriginState } from '../security/bound-api-origin.js';
import { createServerState, type ServerState } from '../server/server-host.js';
import type { Settings } from '../settings/settings.js';
import type { DesktopShell, ShellTray, ShellWindow } from '../shell/desktop-shell.js';
import type { DeveloperLog } from '../utils/system/dev-log/developer-log.js';

/** What the windows, the desktop bridge and the life cycle share. */
export type MainProcess = {
  shell: DesktopShell;
  isDev: boolean;
  platform: NodeJS.Platform;
  /** The folder that holds `package.json`; icons and the selector's page lie below it. */
  applicationDir: string;
  dataRoot: string;
  settings: Settings;
  log: DeveloperLog;
  apiOrigin: BoundApiOriginState;
  state: MainState;
};

type MainState = ServerState & {
  mainWindow: ShellWindow | null;
  tray: ShellTray | null;
  /** Closing the main window only hides it, while there is a tray. Changed in the tray's menu and never stored. */
  minimizeToTrayEnabled: boolean;
  /** Closing is final. */
  isQuitting: boolean;
};

export function createMainState(): MainState {
  return {
    ...createServerState(),
    mainWindow: null,
    tray: null,
    minimizeToTrayEnabled: true,
    isQuitting: false,
  };
}

/** The main window as long as it can be used. */
export function getMainWindow({ state }: Pick<MainProcess, 'state'>): ShellWindow | null {
  return state.mainWindow && !state.mainWindow.isDestroyed() ? state.mainWindow : null;
}
