/*
 * Describes the application's menu as plain data and hands it to the shell, with some entries
 * depending on whether it runs on macOS. Entries with a role leave their action to the shell,
 * while the others bring a click handler. Changing the profile saves a request in the settings and
 * restarts the application, but while answers are awaited the page is only sent an event.
 */
import { PROFILES_WANTED_EVENT } from '#shared/application/desktop-bridge.js';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import { restartApplication } from '../lifecycle/shut-down.js';
import type { ShellMenuItem, ShellMenuRole } from '../shell/desktop-shell.js';

const SEPARATOR: ShellMenuItem = { type: 'separator' };

/** Installs the application's menu. */
export function createMenu(main: MainProcess): void {
  const { shell, platform } = main;
  const isMac = platform === 'darwin';
  // macOS takes the first menu as the application's own, so that one has to stand before File. It
  // holds Quit there, which File offers elsewhere.
  shell.setApplicationMenu([
    ...(isMac ? [macApplicationMenu(shell.app.name)] : []),
    {
      label: 'File',
      submenu: [
        { label: 'User Profiles...', accelerator: 'CmdOrCtrl+N', click: () => leaveProfile(main) },
        SEPARATOR,
        ...(isMac ? [] : [{ label: 'Quit', accelerator: 'Ctrl+Q', click: () => shell.app.quit() }]),
      ],
    },
    {
      label: 'Edit',
      submenu: [...roles('undo', 'redo'), SEPARATOR, ...roles('cut', 'copy', 'paste', 'selectAll')],
    },
    {
      label: 'View',
      submenu: [
        ...roles('reload', 'forceReload', 'toggleDeveloperTools'),
        SEPARATOR,
        ...roles('resetZoom', 'zoomIn', 'zoomOut'),
        SEPARATOR,
        ...roles('toggleFullScreen'),
      ],
    },
    { label: 'Help', submenu: [{ label: 'About Kestrelbay', click: () => showAbout(main) }] },
  ]);
}

function macApplicationMenu(label: string): ShellMenuItem {
  return {
    label,
    submenu: [
      ...roles('about'),
      SEPARATOR,
      ...roles('services'),
      SEPARATOR,
      ...roles('hide', 'hideOthers', 'showAll'),
      SEPARATOR,
      ...roles('quit'),
    ],
  };
}

/**
 * `roles('undo', 'redo')` gives `[{ role: 'undo' }, { role: 'redo' }]`, ready to be spread into a
 * submenu.
 */
function roles(...names: ShellMenuRole[]): ShellMenuItem[] {
  return names.map((role) => ({ role }));
}

/** Elsewhere these keys begin a new chat. Where an answer would break off, the page asks first whether that is meant. */
function leaveProfile(main: MainProcess): void {
  // Nothing is saved or restarted on this path.
  if (main.state.awaitedAnswers > 0) getMainWindow(main)?.page.send(PROFILES_WANTED_EVENT);
  else void switchProfile(main);
}

/** A run works on one profile only; the next one asks which. A backup that was chosen already is looked into there. */
export async function switchProfile(main: MainProcess, backupToRestore?: string): Promise<void> {
  try {
    // Awaited before the restart, since the request reaches the next run through the settings.
    // From the menu, `backupToRestore` is undefined.
    await main.settings.saveSettings({
      activeProfileId: undefined,
      lastProfileId: undefined,
      forceProfileSelector: true,
      backupToRestore,
    });
  } catch {
    // Only logged: the restart follows even when saving has failed.
    main.log.debugLog('[menu] the request for the profile selector was not saved');
  }
  restartApplication(main);
}

function showAbout(main: MainProcess): void {
  const { app, dialogs } = main.shell;
  const components = app.componentVersions().map(({ name, version }) => `${name} ${version}`);
  // Not awaited, so the menu's click returns at once and a failure ends up in the debug log.
  dialogs
    .showMessage({
      window: getMainWindow(main) ?? undefined,
      type: 'info',
      title: 'About Kestrelbay',
      message: 'Kestrelbay Knowledge Studio',
      detail: [
        `Version ${app.version}`,
        ...components,
        '',
        'AI-powered memory and conversation management system',
      ].join('\n'),
    })
    .catch(main.log.debugLog);
}
