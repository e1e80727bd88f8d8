import { LOOPBACK_HOSTS } from '#shared/values/outside-address.js';
import type { BeforeSendHeadersListener, ShellRequestDetails, ShellWindow } from '../shell/desktop-shell.js';
import { parseUrl } from './trusted-url.js';

/** Whether a request was made by the top frame of the trusted window and goes to this application's own API. */
function shouldAttachApiAuth(
  details: ShellRequestDetails,
  trustedWindow: ShellWindow | null,
  apiOrigin: string | null,
): boolean {
  try {
    if (!trustedWindow || trustedWindow.isDestroyed()) return false;
    const { page } = trustedWindow;
    const { frame } = details;
    return (
      !page.isDestroyed() &&
      details.page === page &&
      details.pageId === page.id &&
      frame !== null &&
      frame === page.mainFrame &&
      !frame.detached &&
      isApiRequest(details.url, apiOrigin)
    );
  } catch {
    return false;
  }
}

/** Adds the API token to the interface's own requests. Everything is resolved at each request and fails closed. */
export function createApiAuthHeaderListener(options: {
  getTrustedWindow: () => ShellWindow | null;
  getApiOrigin: () => string | null;
  getApiToken: () => string;
  authHeader: string;
}): BeforeSendHeadersListener {
  const { getTrustedWindow, getApiOrigin, getApiToken, authHeader } = options;

  return function attachApiAuthHeader(details, callback) {
    let answer: Parameters<typeof callback>[0] = {};
    try {
      if (authHeader && shouldAttachApiAuth(details, getTrustedWindow(), getApiOrigin())) {
        answer = { requestHeaders: { ...details.requestHeaders, [authHeader]: getApiToken() } };
      }
    } catch {
      // The request goes on without the token, and the API refuses it.
    }
    callback(answer);
  };
}

function isApiRequest(requestUrl: string, apiOrigin: string | null): boolean {
  const api = parseUrl(apiOrigin);
  const request = parseUrl(requestUrl);
  return (
    api !== null &&
    request !== null &&
    // A bare origin: no path, credentials, query or fragment.
    api.href === `${api.origin}/` &&
    api.protocol === 'http:' &&
    LOOPBACK_HOSTS.has(api.hostname) &&
    request.origin === api.origin &&
    request.pathname.toLowerCase().startsWith('/api/')
  );
}
