import { setTimeout as delay } from 'node:timers/promises';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import type { ShellWindow } from '../shell/desktop-shell.js';
import { PREPARE_SCREENSHOT_EVENT, RESTORE_SCREENSHOT_EVENT } from './bridge-members.js';

const HIDING_MS = 50;

/** The main window's view as PNG, without the panels that float above it. Null when there is no window. */
export async function captureMainViewScreenshot(main: MainProcess): Promise<Uint8Array | null> {
  const window = getMainWindow(main);
  if (!window) return null;
  signal(window, PREPARE_SCREENSHOT_EVENT);
  try {
    await delay(HIDING_MS);
    return await window.page.capture();
  } finally {
    signal(window, RESTORE_SCREENSHOT_EVENT);
  }
}

export async function captureRendererScreenshot(main: MainProcess): Promise<string | null> {
  try {
    const png = await captureMainViewScreenshot(main);
    return png && `data:image/png;base64,${Buffer.from(png).toString('base64')}`;
  } catch {
    main.log.debugLog('[bridge] the view could not be captured');
    return null;
  }
}

function signal(window: ShellWindow, event: string): void {
  try {
    window.page.send(event);
  } catch {
    // A panel in the picture is better than no picture.
  }
}
