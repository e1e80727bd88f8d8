import { spawn } from 'node:child_process';
import packageInfo from '../../package.json' with { type: 'json' };
import { createAppLife } from './app-life.js';
import { findBrowser } from './browser/find-browser.js';
import { printToPdf } from './browser/print-to-pdf.js';
import { createCredentialStore } from './credentials/credential-store.js';
import { createDesktopDialogs } from './desktop-dialogs.js';
import type { DesktopShell, ShellMenuRole, ShellWindow } from './desktop-shell.js';
import { createDesktopWindows } from './desktop-windows.js';
import { isEditingRole } from './menu/menu-model.js';
import { createMenus } from './menu/menus.js';
import { createWebSession } from './session/web-session.js';
import { hasDisplay } from './system/display.js';
import { moveToTrash } from './system/move-to-trash.js';
import { openFolderWithSystem, openWithSystem, revealWithSystem } from './system/open-outside.js';
import { preventSleep } from './system/prevent-sleep.js';
import { type InstanceLock, takeInstanceLock } from './system/single-instance.js';
import { findUserDataDir } from './system/user-data-dir.js';
import { createStatusNotifier } from './tray/status-notifier.js';

const NAME = 'Kestrelbay';

type DesktopShellOptions = { isPackaged: boolean; userDataDir?: string };

/** The real desktop. Its windows are drawn by an installed browser, or by the user's own where there is none. */
export function createDesktopShell(options: DesktopShellOptions): DesktopShell {
  const { isPackaged, userDataDir = findUserDataDir(NAME) } = options;
  // What the application sets for its own children must not follow it into its next life.
  const firstEnvironment = { ...process.env };
  const browserPath = findBrowser();
  const windowBrowser = hasDisplay() ? browserPath : null;
  const browserFlags: string[] = [];
  let lock: InstanceLock | null = null;
  let isRelaunching = false;

  const life = createAppLife({
    endProcess(code) {
      windows.sayGoodbye({ startsAnew: isRelaunching });
      // What is written to a page leaves with the next turn of the event loop.
      setImmediate(process.exit, code);
    },
    relaunch,
  });
  const menus = createMenus({ runRole: (role, { window }) => runRole(role, window) });
  const session = createWebSession({
    menus,
    isApplicationWindow: windowBrowser !== null,
    onStaleAddress: () => windows.announceAgain(),
  });
  const windows = createDesktopWindows({
    browserPath: windowBrowser,
    userDataDir,
    browserFlags,
    session,
    life,
  });
  const { dialogs, clipboard } = createDesktopDialogs(windows);
  // Else the next start would have to find out whether this instance still lives.
  process.once('exit', () => lock?.release());
  // They may come together: a terminal tells all its processes, and the script that has started this one tells it too.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);
  process.on('message', (message) => message === 'quit' && quit());
  process.on('disconnect', quit);

  /** What the pages still hold goes to the server first, which ends with the application. */
  async function quit(): Promise<void> {
    await windows.finishWork();
    life.quit();
  }

  function relaunch(): void {
    if (isRelaunching) return;
    isRelaunching = true;
    // The script that has started this process can start the next one, too, which then stays with its terminal.
    if (process.connected) {
      process.send?.('relaunch');
      return;
    }
    process.once('exit', () => {
      const args = [...process.execArgv, ...process.argv.slice(1)];
      const next = { detached: true, stdio: 'inherit', env: firstEnvironment } as const;
      spawn(process.execPath, args, next).unref();
    });
  }

  function runRole(role: ShellMenuRole, window: ShellWindow): void {
    if (role === 'quit') quit();
    if (role === 'hide') window.minimize();
    if (role === 'toggleDeveloperTools') window.page.openDeveloperTools();
    if (isEditingRole(role)) window.page.edit(role);
    if (role === 'about') {
      dialogs.showMessage({ window, type: 'info', title: NAME, message: `Version ${packageInfo.version}` });
    }
  }

  return {
    app: {
      isPackaged,
      name: NAME,
      version: packageInfo.version,
      componentVersions: () => [
        { name: 'Desktop shell', version: packageInfo.version },
        session.getBrowserEngine(),
        { name: 'Node.js', version: process.versions.node },
      ],
      userDataDir,
      whenReady: () => Promise.resolve(),
      requestSingleInstanceLock() {
        lock ??= takeInstanceLock(userDataDir, () => {
          life.launchedAgain();
          return windows.describePlace();
        });
        return lock !== null;
      },
      on: life.on,
      off: life.off,
      quit,
      relaunch,
      disableHardwareAcceleration: () => void browserFlags.push('--disable-gpu'),
      preventSleep,
    },
    webSession: session.hooks.webSession,
    frontDoor: session.frontDoor,
    connectPages: session.connectPages,
    windowTopics: session.windowTopics,
    calls: session.calls,
    createWindow: windows.createWindow,
    windows: () => [...life.windows],
    setApplicationMenu: (items) => menus.setApplicationMenu(items, windows.all()),
    popupMenu(window, items) {
      const managed = windows.get(window);
      if (managed) menus.popup(managed, items);
    },
    createTray({ icon, tooltip }) {
      const address = process.env.DBUS_SESSION_BUS_ADDRESS;
      if (process.platform !== 'linux' || !windowBrowser || !address) {
        throw new Error('This desktop has no tray');
      }
      return createStatusNotifier({ icon, tooltip, address });
    },
    dialogs,
    clipboard,
    async openExternal(url) {
      const channel = windowBrowser ? null : windows.channelOf();
      // The user may sit at another machine than this one.
      if (channel) await channel.ask({ kind: 'link', url });
      else await openWithSystem(url);
    },
    revealPath: revealWithSystem,
    openFolder: openFolderWithSystem,
    moveToTrash,
    primaryWorkArea: session.getWorkArea,
    credentials: createCredentialStore(),
    async printToPdf(html, pdfOptions) {
      if (!browserPath) throw new Error('Printing to PDF needs an installed Chromium, Chrome or Edge');
      return printToPdf(browserPath, html, pdfOptions);
    },
  };
}
