/*
 * Collects header listeners through `webSession` and runs them over one request or response at a
 * time. They run in the order of their registration, and each one sees the headers as those before
 * it left them. Filters choose by the host and port of the address.
 */
import type {
  BeforeSendHeadersListener,
  HeadersReceivedListener,
  ShellRequestDetails,
  ShellRequestFilter,
  ShellWebSession,
} from '../desktop-shell.js';

export type SessionHooks = ReturnType<typeof createSessionHooks>;

/** The listeners that the main process put between the windows' pages and the server. */
export function createSessionHooks() {
  const requestListeners: { filter: ShellRequestFilter; listener: BeforeSendHeadersListener }[] = [];
  const responseListeners: { filter: ShellRequestFilter; listener: HeadersReceivedListener }[] = [];

  const webSession: ShellWebSession = {
    onBeforeSendHeaders: (filter, listener) => requestListeners.push({ filter, listener }),
    onHeadersReceived: (filter, listener) => responseListeners.push({ filter, listener }),
  };

  function changeRequest(
    details: ShellRequestDetails,
    headers: Record<string, string>,
  ): Record<string, string> {
    let requestHeaders = headers;
    for (const { filter, listener } of requestListeners) {
      if (!matches(filter, details.url)) continue;
      listener({ ...details, requestHeaders }, (answer) => {
        // An answer without headers, such as `{}`, keeps the current ones. An answer that comes
        // after the listener has returned is lost, because the loop does not wait.
        requestHeaders = answer.requestHeaders ?? requestHeaders;
      });
    }
    return requestHeaders;
  }

  function changeResponse(
    details: ShellRequestDetails,
    headers: Record<string, string[]>,
  ): Record<string, string[]> {
    let responseHeaders = headers;
    for (const { filter, listener } of responseListeners) {
      if (!matches(filter, details.url)) continue;
      listener({ ...details, responseHeaders }, (answer) => {
        responseHeaders = answer.responseHeaders ?? responseHeaders;
      });
    }
    return responseHeaders;
  }

  return { webSession, changeRequest, changeResponse };
}

function matches({ hosts, port }: ShellRequestFilter, url: string): boolean {
  const target = new URL(url);
  return hosts.includes(target.hostname) && (port === undefined || Number(target.port || 80) === port);
}
