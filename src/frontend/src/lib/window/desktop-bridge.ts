import type { DesktopBridge } from '#shared/application/desktop-bridge.js';

declare global {
  interface Window {
    kestrelbay?: DesktopBridge;
  }
}

/** What the desktop offers the interface beyond its API. Absent when the interface runs as a plain web page. */
export function getDesktopBridge(): DesktopBridge | undefined {
  return window.kestrelbay;
}
