/*
 * Builds the parts between pages and main process and joins them. The shell routes go into the
 * front door, and the page server gets the same front door and connection door as the
 * application's server, so both admit pages by the same rules. What pages report comes back
 * through `onReport`, which passes it to the menus or the window and remembers the work area and
 * browser engine for the whole session.
 */
import type { RequestHandler } from 'express';
import { createWindowTopics } from '../../utils/system/window-topics/window-topics.js';
import type { ShellBounds } from '../desktop-shell.js';
import type { Menus } from '../menu/menus.js';
import type { ManagedWindow } from '../window/shell-window.js';
import { createCallRegistry } from './call-registry.js';
import { createConnectionDoor } from './connection-door.js';
import { createFrontDoor } from './front-door.js';
import type { PageReport } from './page-report.js';
import { createPageServer } from './page-server.js';
import { createSessionHooks } from './session-hooks.js';
import { createShellRoutes } from './shell-routes.js';
import { createWindowAccess } from './window-access.js';

export type WebSession = ReturnType<typeof createWebSession>;

type WebSessionOptions = {
  menus: Menus;
  isApplicationWindow: boolean;
  onStaleAddress?: () => void;
};

/** Everything between the windows' pages and the main process: who asks, what is answered, what is sent. */
export function createWebSession(options: WebSessionOptions) {
  const { menus, isApplicationWindow, onStaleAddress = () => {} } = options;
  const hooks = createSessionHooks();
  const { calls, dispatch } = createCallRegistry();
  const access = createWindowAccess();
  const windowTopics = createWindowTopics();
  // Null until the first state report. All windows share this value and the next, so the latest
  // report wins, whichever window sent it.
  let workArea: ShellBounds | null = null;
  let browserEngine = { name: 'Browser', version: 'not started' };

  const shellRoutes = createShellRoutes({
    access,
    dispatch,
    // Runs for each request of the bridge script, so a reload gets the current menu.
    describeWindow: (managed) => ({
      bridge: managed.options.page.bridge ?? null,
      menu: menus.menuBarOf(managed),
      isMac: process.platform === 'darwin',
      isApplicationWindow: isApplicationWindow && !managed.isTab,
    }),
    onReport,
    onStaleAddress,
  });
  const frontDoor: RequestHandler = createFrontDoor({ access, hooks, shellRoutes });
  const connectPages = createConnectionDoor({ access, windowTopics });

  // A function declaration is hoisted, so the routes above can already take it.
  function onReport(managed: ManagedWindow, report: PageReport): void {
    if (report.kind === 'menu') menus.choose(managed, report.itemId);
    else if (report.kind === 'answer') managed.channel.answer(report.questionId, report.value);
    else if (report.kind === 'open') managed.managedPage.windowRequested(report.url);
    else {
      workArea = report.workArea;
      browserEngine = report.browserEngine;
      // A hidden page counts as a minimized window.
      managed.report({ isFocused: report.isFocused, isMinimized: report.isHidden });
    }
  }

  return {
    hooks,
    calls,
    dispatch,
    access,
    windowTopics,
    frontDoor,
    connectPages,
    pageServer: createPageServer({ frontDoor, connectPages }),
    /** As the windows' pages last saw it. */
    getWorkArea: () => workArea,
    // A function, because `onReport` replaces the object, and a plain property would stay at 'not
    // started'.
    getBrowserEngine: () => browserEngine,
  };
}
