/*
 * Puts an icon in the tray whose menu opens the main window, switches minimizing to the tray and
 * quits. The switch lives in the shared `state`, where the main window's close rules read it, so a
 * change counts from the next close.
 */
import { join } from 'node:path';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import type { ShellTray } from '../shell/desktop-shell.js';

/** Throws where the desktop has no tray. */
export function createTray(main: MainProcess): ShellTray {
  const { shell, state, platform, applicationDir } = main;
  const icon = platform === 'darwin' ? 'trayTemplate.png' : 'icon.ico';
  const tray = shell.createTray({
    icon: join(applicationDir, 'desktop', 'assets', icon),
    tooltip: 'Kestrelbay',
  });
  tray.onDoubleClick(openMainWindow);
  updateMenu();

  function updateMenu(): void {
    tray.setMenu([
      { label: 'Open Kestrelbay', click: openMainWindow },
      { type: 'separator' },
      {
        label: state.minimizeToTrayEnabled ? 'Disable minimize to tray' : 'Enable minimize to tray',
        click() {
          state.minimizeToTrayEnabled = !state.minimizeToTrayEnabled;
          // The label was worked out when the menu was built, so the menu is built again to show
          // the opposite choice.
          updateMenu();
        },
      },
      { type: 'separator' },
      { label: 'Exit', click: () => shell.app.quit() },
    ]);
  }

  function openMainWindow(): void {
    // Looked up at each click, since the window may have been closed or replaced after the tray
    // was made.
    const window = getMainWindow(main);
    window?.show();
    window?.focus();
  }

  return tray;
}
