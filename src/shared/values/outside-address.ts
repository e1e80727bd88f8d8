/** This machine, as parsed addresses name it. */
export const LOOPBACK_HOSTS: ReadonlySet<string> = new Set(['localhost', '127.0.0.1', '[::1]']);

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
