/*
 * Keeps the source items of the menus that pages draw, so that a click can come back as a mere id.
 * Setting the application menu or opening a popup stores the items and sends their drawn form to
 * the page. A choice is looked up in the stored items and runs the click or the role found there.
 */
import type { ShellMenuItem, ShellMenuRole } from '../desktop-shell.js';
import type { ManagedWindow } from '../window/shell-window.js';
import { type DrawnMenuItem, drawMenu, findMenuItem } from './menu-model.js';

const POPUP = 'popup';

export type Menus = ReturnType<typeof createMenus>;

/** The menus that the windows' pages draw, and what a choice there sets off. */
export function createMenus({ runRole }: { runRole: (role: ShellMenuRole, managed: ManagedWindow) => void }) {
  const popups = new WeakMap<ManagedWindow, ShellMenuItem[]>();
  let application: ShellMenuItem[] = [];

  function menuBarOf({ options }: ManagedWindow): DrawnMenuItem[] {
    return options.menuBar === false ? [] : drawMenu(application);
  }

  return {
    menuBarOf,
    setApplicationMenu(items: ShellMenuItem[], windows: ManagedWindow[]): void {
      application = items;
      for (const managed of windows) managed.channel.send('shell:menu', [menuBarOf(managed)]);
    },
    popup(managed: ManagedWindow, items: ShellMenuItem[]): void {
      // Stored per window; a newer popup replaces the one before.
      popups.set(managed, items);
      managed.channel.send('shell:popup', [drawMenu(items, POPUP)]);
    },
    /** The user chose an item in a window's page. */
    choose(managed: ManagedWindow, itemId: string): void {
      // `popup/2` becomes `/2` for the search, while ids of the application menu begin with the
      // slash.
      const item = itemId.startsWith(POPUP)
        ? findMenuItem(popups.get(managed) ?? [], itemId.slice(POPUP.length))
        : findMenuItem(application, itemId);
      if (!item || item.enabled === false) return;
      if (item.click) item.click();
      else if (item.role) runRole(item.role, managed);
    },
  };
}
