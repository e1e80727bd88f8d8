import type { ShellCancelable, ShellWindow, ShellWindowOptions } from '../desktop-shell.js';
import { createEvents } from '../events.js';
import { createPageChannel } from '../session/page-channel.js';
import { createShellPage } from './shell-page.js';
import type { WindowSurface } from './window-surface.js';

type WindowEvents = {
  close: [event: ShellCancelable];
  closed: [];
  focus: [];
  'ready-to-show': [];
  unresponsive: [];
  responsive: [];
};

export type ManagedWindow = ReturnType<typeof createShellWindow>;

/** The life of a window. `onClosed` is called once, when it is gone for good. */
export function createShellWindow({
  options,
  surface,
  onClosed,
}: {
  options: ShellWindowOptions;
  surface: WindowSurface;
  onClosed: (window: ShellWindow) => void;
}) {
  const { on, emit, ask } = createEvents<WindowEvents>();
  const managedPage = createShellPage({ surface });
  const channel = createPageChannel();
  let isDestroyed = false;
  let isVisible = false;
  let isMinimized = false;
  let isFocused = false;
  let hasPainted = false;

  function destroy(): void {
    if (isDestroyed) return;
    isDestroyed = true;
    isVisible = false;
    isFocused = false;
    managedPage.destroy();
    channel.dropQuestions();
    surface.close();
    emit('closed');
    onClosed(window);
  }

  function close(): void {
    if (!isDestroyed && ask('close', (event) => [event])) destroy();
  }

  const window: ShellWindow = {
    page: managedPage.page,
    isDestroyed: () => isDestroyed,
    isVisible: () => isVisible,
    isMinimized: () => isMinimized,
    isFocused: () => isFocused,
    show() {
      isVisible = true;
      surface.show();
    },
    hide() {
      isVisible = false;
      isFocused = false;
      surface.hide();
    },
    focus: () => surface.focus(),
    restore() {
      isMinimized = false;
      surface.restore();
    },
    minimize() {
      isMinimized = true;
      isFocused = false;
      surface.minimize();
    },
    maximize: () => surface.maximize(),
    setBounds: (bounds) => surface.setBounds(bounds),
    close,
    destroy,
    on: on as ShellWindow['on'],
  };

  /** The surface tells what the user did to the window. */
  function report(change: { isFocused?: boolean; isMinimized?: boolean }): void {
    // Back from the task bar, where a hidden window may wait as well.
    if (isMinimized && change.isMinimized === false) isVisible = true;
    isMinimized = change.isMinimized ?? isMinimized;
    const gainsFocus = change.isFocused === true && !isFocused;
    isFocused = change.isFocused ?? isFocused;
    if (gainsFocus) emit('focus');
  }

  function painted(): void {
    if (hasPainted) return;
    hasPainted = true;
    emit('ready-to-show');
  }

  return {
    window,
    options,
    painted,
    managedPage,
    channel,
    emit,
    report,
    /** The process of the application's that draws it. */
    browserPid: undefined as number | undefined,
    /** The user has it open in a browser of their own. */
    isTab: false,
  };
}
