import { DEFAULT_PORT } from '../lifecycle/find-available-port.js';
import type { MainProcess } from '../lifecycle/main-process.js';
import { createTrustedRendererUrl } from '../security/trusted-url.js';

/** The interface's address, as far as it is known before the server listens. */
export function getPageUrl(isDev: boolean): string {
  return createTrustedRendererUrl({ isDev, port: Number(process.env.PORT) || DEFAULT_PORT });
}

/**
 * The address whose page may use the desktop bridge. In packaged builds there is none until our server listens:
 * another program could hold the port by then.
 */
export function getTrustedPageUrl({ isDev, apiOrigin }: MainProcess): string | null {
  if (isDev) return getPageUrl(isDev);
  const origin = apiOrigin.getOrigin();
  return origin && `${origin}/`;
}
