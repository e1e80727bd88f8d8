import type { CorsOptions } from 'cors';
import { leadsOutside } from '#shared/values/outside-address.js';
import type { ShellCancelable, ShellPage, ShellPageOptions } from '../shell/desktop-shell.js';
import { DEV_RENDERER_ORIGIN, isTrustedRendererUrl } from './trusted-url.js';

type ExternalOpener = (url: string) => Promise<void>;
type ExternalOpenError = (error: unknown, url: string) => void;

/** Settings of a window's page; the four that keep it away from this process win over whatever the caller passes. */
export function createSecureWebPreferences(options: ShellPageOptions = {}): ShellPageOptions {
  return { ...options, sandbox: true, nodeIntegration: false, contextIsolation: true, webSecurity: true };
}

/** Keeps a window's page at its own address and hands links that lead outside to the system. */
export function applyRendererSecurity(options: {
  webContents: ShellPage;
  trustedRendererUrl: string;
  openExternal: ExternalOpener;
  onExternalOpenError: ExternalOpenError;
}): void {
  const { webContents, trustedRendererUrl, openExternal, onExternalOpenError } = options;
  webContents.on('will-navigate', createNavigationGuard(trustedRendererUrl));
  webContents.setWindowOpenHandler(createWindowOpenHandler({ openExternal, onError: onExternalOpenError }));
}

function createNavigationGuard(trustedUrl: string) {
  return function guardTopLevelNavigation(event: ShellCancelable, url: string): void {
    if (!isTrustedRendererUrl(url, trustedUrl)) event.preventDefault();
  };
}

function createWindowOpenHandler(options: { openExternal: ExternalOpener; onError: ExternalOpenError }) {
  const { openExternal, onError } = options;

  return function denyWindowOpen({ url }: { url: string }): { action: 'deny' } {
    if (leadsOutside(url)) {
      Promise.resolve()
        .then(() => openExternal(url))
        .catch((error) => onError(error, url))
        // Reporting is all that was left to do; a failure of the report must not surface as an unhandled one.
        .catch(() => {});
    }
    return { action: 'deny' };
  };
}

/**
 * Which pages' scripts a browser lets read the API's answers. Requests without an Origin header, or with a foreign
 * one, go on without a grant: the token gate decides about access, not this.
 */
export function createRendererCorsOptions({
  rendererOrigin,
  isDev,
}: {
  rendererOrigin: string;
  isDev: boolean;
}): CorsOptions {
  const allowed = [rendererOrigin, ...(isDev ? [DEV_RENDERER_ORIGIN] : [])].filter(Boolean);
  return {
    origin: (origin, callback) => callback(null, origin !== undefined && allowed.includes(origin)),
    credentials: false,
  };
}
