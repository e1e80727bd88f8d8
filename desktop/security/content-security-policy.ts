import type { HeadersReceivedListener } from '../shell/desktop-shell.js';
import { isTrustedRendererUrl } from './trusted-url.js';

type PolicyOptions = { isDev: boolean };

/** What the interface's own page may load and run. */
export function createContentSecurityPolicy({ isDev }: PolicyOptions): string {
  return policyDirectives(isDev).join('; ');
}

/** The same policy for a meta element in the page, where browsers ignore `frame-ancestors` and complain about it. */
export function createContentSecurityPolicyForMeta({ isDev }: PolicyOptions): string {
  return policyDirectives(isDev)
    .filter((directive) => !directive.startsWith('frame-ancestors'))
    .join('; ');
}

function policyDirectives(isDev: boolean): string[] {
  return [
    "default-src 'none'",
    "base-uri 'none'",
    "object-src 'none'",
    "frame-ancestors 'none'",
    "form-action 'none'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: https:",
    "font-src 'self' data:",
    // The development server tells the page about changed files over a socket.
    `connect-src 'self'${isDev ? ' ws://localhost:5173' : ''}`,
    "worker-src 'self' blob:",
    "media-src 'self' data: blob:",
    "frame-src 'self' blob:",
    "manifest-src 'self'",
  ];
}

/** Gives the interface's document this policy in place of any other; every other response passes unchanged. */
export function createRendererCspHeaderListener(options: {
  trustedRendererUrl: string;
  policy: string;
}): HeadersReceivedListener {
  const { trustedRendererUrl, policy } = options;

  return function attachRendererCsp(details, callback) {
    if (
      !policy ||
      details.resourceType !== 'mainFrame' ||
      !isTrustedRendererUrl(details.url, trustedRendererUrl)
    ) {
      callback({});
      return;
    }
    const kept = Object.entries(details.responseHeaders ?? {}).filter(
      ([name]) => name.toLowerCase() !== 'content-security-policy',
    );
    callback({ responseHeaders: { ...Object.fromEntries(kept), 'Content-Security-Policy': [policy] } });
  };
}
