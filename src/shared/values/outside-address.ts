/** This machine, as parsed addresses name it. */
export const LOOPBACK_HOSTS: ReadonlySet<string> = new Set(['localhost', '127.0.0.1', '[::1]']);

/** What a click would run or show within our own page. */
const WITHIN_PAGE = /^(?:javascript|vbscript|data|blob|filesystem):/i;

/**
 * Whether a link may keep its address. One that leads to another program or a file is the user's, too, though nothing here
 * opens it. Browsers pass over blanks and control characters within a scheme.
 */
export function isLinkAllowed(address: string): boolean {
  return !WITHIN_PAGE.test(address.replace(/[\s\p{C}]/gu, ''));
}

/** Whether the desktop hands an address that a page opens over to the system's browser or mail program. */
export function leadsOutside(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const url = new URL(address);
  return isAllowedExternalUrl(address, url) || isPublishedOutput(url);
}

function isAllowedExternalUrl(address: string, { protocol, pathname, username, password }: URL): boolean {
  if (protocol === 'mailto:') return pathname !== '';
  return address.startsWith('https://') && username === '' && password === '';
}

/** What the user's tasks have written for everybody, on this machine. It never opens in a window of ours. */
function isPublishedOutput({ protocol, hostname, pathname }: URL): boolean {
  return protocol === 'http:' && LOOPBACK_HOSTS.has(hostname) && isPublishedOutputPath(pathname);
}

export function isPublishedOutputPath(path: string): boolean {
  return /^\/api\/scheduled-tasks\/[^/]+\/output(\/|$)/i.test(path);
}
