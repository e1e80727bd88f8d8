import type { ShellEditingRole, ShellMenuItem, ShellMenuRole } from '../desktop-shell.js';

/** A menu as a window's page draws it. A click comes back as the item's id. */
export type DrawnMenuItem =
  | { kind: 'separator' }
  | { kind: 'submenu'; label: string; items: DrawnMenuItem[] }
  | {
      kind: 'action';
      id: string;
      label: string;
      /** Empty when there is none. */
      shortcut: string;
      isEnabled: boolean;
      role: ShellMenuRole | null;
      runBy: RoleRunner;
    };

/**
 * `page`: its script can do it. `shell`: the main process does. `window`: the main process, too, but only with a window
 * of the application's own. `editing`: there the main process, elsewhere the page's script as well as a script can.
 * `browser`: the browser alone, by its own shortcut, so the item just tells the keys.
 */
type RoleRunner = 'page' | 'shell' | 'window' | 'editing' | 'browser';

/** What is missing here, such as the services of macOS, a drawn menu cannot offer. */
const ROLES: Partial<Record<ShellMenuRole, { label: string; shortcut?: string; runBy: RoleRunner }>> = {
  about: { label: 'About Kestrelbay', runBy: 'shell' },
  hide: { label: 'Hide Kestrelbay', runBy: 'window' },
  quit: { label: 'Quit', shortcut: 'CmdOrCtrl+Q', runBy: 'shell' },
  undo: { label: 'Undo', shortcut: 'CmdOrCtrl+Z', runBy: 'editing' },
  redo: { label: 'Redo', shortcut: 'CmdOrCtrl+Shift+Z', runBy: 'editing' },
  cut: { label: 'Cut', shortcut: 'CmdOrCtrl+X', runBy: 'editing' },
  copy: { label: 'Copy', shortcut: 'CmdOrCtrl+C', runBy: 'editing' },
  paste: { label: 'Paste', shortcut: 'CmdOrCtrl+V', runBy: 'editing' },
  selectAll: { label: 'Select All', shortcut: 'CmdOrCtrl+A', runBy: 'editing' },
  reload: { label: 'Reload', shortcut: 'CmdOrCtrl+R', runBy: 'page' },
  forceReload: { label: 'Force Reload', shortcut: 'CmdOrCtrl+Shift+R', runBy: 'page' },
  toggleDeveloperTools: { label: 'Toggle Developer Tools', shortcut: 'CmdOrCtrl+Shift+I', runBy: 'window' },
  resetZoom: { label: 'Actual Size', shortcut: 'CmdOrCtrl+0', runBy: 'browser' },
  zoomIn: { label: 'Zoom In', shortcut: 'CmdOrCtrl+Plus', runBy: 'browser' },
  zoomOut: { label: 'Zoom Out', shortcut: 'CmdOrCtrl+-', runBy: 'browser' },
  toggleFullScreen: { label: 'Toggle Full Screen', shortcut: 'F11', runBy: 'page' },
};

export function isEditingRole(role: ShellMenuRole): role is ShellEditingRole {
  return ROLES[role]?.runBy === 'editing';
}

/** Ids tell the way through the menus, such as `/0/2`. */
export function drawMenu(items: ShellMenuItem[], parentId = ''): DrawnMenuItem[] {
  const drawn = items.flatMap((item, index): DrawnMenuItem[] => {
    const id = `${parentId}/${index}`;
    if (item.type === 'separator') return [{ kind: 'separator' }];
    if (item.submenu) {
      return [{ kind: 'submenu', label: item.label ?? '', items: drawMenu(item.submenu, id) }];
    }
    const role = item.role ? ROLES[item.role] : undefined;
    if (item.role && !role) return [];
    return [
      {
        kind: 'action',
        id,
        label: item.label ?? role?.label ?? '',
        shortcut: item.accelerator ?? role?.shortcut ?? '',
        isEnabled: item.enabled ?? true,
        role: item.role ?? null,
        runBy: role?.runBy ?? 'shell',
      },
    ];
  });
  return drawn.filter(
    ({ kind }, index) =>
      kind !== 'separator' || (index < drawn.length - 1 && (drawn[index - 1]?.kind ?? kind) !== 'separator'),
  );
}

export function findMenuItem(items: ShellMenuItem[], id: string): ShellMenuItem | undefined {
  const [index, ...rest] = id.split('/').slice(1);
  const item = items[Number(index)];
  return rest.length === 0 ? item : findMenuItem(item?.submenu ?? [], `/${rest.join('/')}`);
}
