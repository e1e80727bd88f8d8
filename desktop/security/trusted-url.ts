export const DEV_RENDERER_ORIGIN = 'http://localhost:5173';

/** The one address that the main window may show. */
export function createTrustedRendererUrl({ isDev, port }: { isDev: boolean; port: number }): string {
  if (isDev) return `${DEV_RENDERER_ORIGIN}/`;
  if (!Number.isInteger(port) || port < 1 || port > 65_535) {
    throw new TypeError('A valid production renderer port is required');
  }
  return `http://localhost:${port}/`;
}

export function isTrustedRendererUrl(candidate: unknown, trustedUrl: unknown): boolean {
  const url = parseUrl(candidate);
  return url !== null && url.href === parseUrl(trustedUrl)?.href;
}

export function parseUrl(value: unknown): URL | null {
  return typeof value === 'string' && URL.canParse(value) ? new URL(value) : null;
}
