import {
  DESKTOP_BRIDGE,
  type DesktopBridge,
  PROFILES_WANTED_EVENT,
  SERVER_STATUS_EVENT,
  UPDATE_EVENTS,
} from '#shared/application/desktop-bridge.js';
import type { ShellBridge, ShellBridgeMember } from '../shell/desktop-shell.js';

export const PREPARE_SCREENSHOT_EVENT = 'screenshot:prepare';
export const RESTORE_SCREENSHOT_EVENT = 'screenshot:restore';

/** All that the interface's page can reach of the main process, apart from the API. */
export const mainWindowBridge: ShellBridge = {
  name: DESKTOP_BRIDGE,
  members: {
    isConfigured: { request: 'settings:isConfigured' },
    getUpdateStatus: { request: 'update:status' },
    checkForUpdate: { request: 'update:check' },
    installUpdate: { request: 'update:install' },
    onUpdateEvent: { events: [...UPDATE_EVENTS] },
    onServerStatus: { events: SERVER_STATUS_EVENT },
    removeAllListeners: { removeListeners: SERVER_STATUS_EVENT },
    platform: { value: process.platform },
    getAppVersion: { request: 'app:getVersion' },
    openProfiles: { request: 'app:open-profiles' },
    onProfilesWanted: { events: PROFILES_WANTED_EVENT },
    forceWindowFocus: { request: 'window:forceWindowFocus' },
    captureRendererScreenshot: { request: 'window:captureRendererScreenshot', needsWindow: true },
    onPrepareScreenshot: { events: PREPARE_SCREENSHOT_EVENT },
    onRestoreScreenshot: { events: RESTORE_SCREENSHOT_EVENT },
    selectDirectory: { request: 'select-directory' },
    copyImageToClipboard: { request: 'image:copy-to-clipboard' },
    saveImageAs: { request: 'image:save-as' },
    revealPath: { request: 'image:reveal' },
  } satisfies Record<keyof DesktopBridge, ShellBridgeMember>,
};
