import { setTimeout as delay } from 'node:timers/promises';
import { errorMessage } from '#shared/values/unknown-values.js';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';

const SETTLING_MS = 30;

/** Gives the keyboard back to the page, for example after a native dialog took it. Never takes it away first. */
export async function forceWindowFocus(main: MainProcess): Promise<{ success: boolean; error?: string }> {
  const window = getMainWindow(main);
  if (!window) return { success: false, error: 'Main window not available' };
  try {
    window.show();
    window.focus();
    await delay(SETTLING_MS);
    window.page.focus();
    await delay(SETTLING_MS);
    if (!window.isFocused()) {
      window.focus();
      window.page.focus();
    }
    return { success: true };
  } catch (error) {
    return { success: false, error: errorMessage(error) };
  }
}
