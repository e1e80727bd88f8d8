import { setTimeout as delay } from 'node:timers/promises';
import type { ShellWindow } from './desktop-shell.js';
import { createEvents } from './events.js';

const LAST_WORK_MS = 5000;

type AppEvents = { 'before-quit': []; 'window-all-closed': []; 'second-instance': []; activate: [] };

type AppLifeOptions = {
  endProcess: (code: number) => void;
  /** Starts the application anew once this process has ended. */
  relaunch: () => void;
};

/** The application's windows, its events, and its orderly end. */
export function createAppLife({ endProcess, relaunch }: AppLifeOptions) {
  const { on, off, emit } = createEvents<AppEvents>();
  const windows = new Set<ShellWindow>();
  const lastWork = new Set<Promise<unknown>>();
  let isQuitting = false;

  function quit(): void {
    if (isQuitting) return;
    isQuitting = true;
    for (const result of emit('before-quit')) if (result instanceof Promise) finishBeforeEnd(result);
    for (const window of [...windows]) window.close();
    // A window that refused to close keeps the application open.
    isQuitting = windows.size === 0;
    if (!isQuitting) return;
    if (lastWork.size === 0) endProcess(0);
    else Promise.race([Promise.allSettled(lastWork), delay(LAST_WORK_MS)]).then(() => endProcess(0));
  }

  /** Holds back the end of the process, though not for long. */
  function finishBeforeEnd(work: Promise<unknown>): void {
    lastWork.add(work);
    const forget = () => lastWork.delete(work);
    work.then(forget, forget);
  }

  /** The user starts the application although it still runs; while it writes its last things, they want it back. */
  function launchedAgain(): void {
    if (isQuitting) relaunch();
    else emit('second-instance');
  }

  function windowClosed(window: ShellWindow): void {
    windows.delete(window);
    if (windows.size === 0 && !isQuitting) emit('window-all-closed');
  }

  return { on, off, emit, windows, windowClosed, launchedAgain, finishBeforeEnd, quit };
}
