import type { ShellBridge } from '../desktop-shell.js';
import type { DrawnMenuItem } from '../menu/menu-model.js';
import bridge from '../page/bridge.js?raw';
import clipboard from '../page/clipboard.js?raw';
import comeBack from '../page/come-back.js?raw';
import connection from '../page/connection.js?raw';
import dialogs from '../page/dialogs.js?raw';
import events from '../page/events.js?raw';
import lastWork from '../page/last-work.js?raw';
import menuBar from '../page/menu-bar.js?raw';
import menuList from '../page/menu-list.js?raw';
import menuRoles from '../page/menu-roles.js?raw';
import overlay from '../page/overlay.js?raw';
import pageKey from '../page/page-key.js?raw';
import popupMenu from '../page/popup-menu.js?raw';
import shortcuts from '../page/shortcuts.js?raw';
import start from '../page/start.js?raw';
import windowHabits from '../page/window-habits.js?raw';

export type PageScriptConfig = {
  bridge: ShellBridge | null;
  menu: DrawnMenuItem[];
  isMac: boolean;
  /** The window shows nothing but this page; in the user's own browser, links and menus stay the browser's. */
  isApplicationWindow: boolean;
};

/** Constants that one part uses while it loads come before it. */
const SOURCES = [
  pageKey,
  events,
  connection,
  overlay,
  shortcuts,
  clipboard,
  lastWork,
  bridge,
  windowHabits,
  menuRoles,
  menuList,
  menuBar,
  popupMenu,
  dialogs,
  comeBack,
  start,
];

/**
 * The script that pages load first. It is a single classic script, because only such a one runs before all others of
 * the page; the files in `page/` are its parts.
 */
export function composePageScript(config: PageScriptConfig): string {
  const parts = SOURCES.map((source) => source.replaceAll(/^import [^;]*;|^export /gm, ''));
  return `(() => {\n'use strict';\n${parts.join('\n')}\nstart(${JSON.stringify(config)});\n})();\n`;
}
