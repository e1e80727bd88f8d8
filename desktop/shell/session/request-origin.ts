import type { IncomingMessage } from 'node:http';
import type { ShellRequestDetails } from '../desktop-shell.js';

const FRAME_DESTINATIONS = new Set(['iframe', 'frame', 'embed', 'object', 'fencedframe']);

type RequestOrigin = {
  url: string;
  resourceType: ShellRequestDetails['resourceType'];
  /** Made by a page of this very server, or typed by the user. Other local ports do not count. */
  isOwn: boolean;
  /** Another site's page wants to show this one inside itself. */
  isForeignFrame: boolean;
};

/**
 * Who asks, by the metadata that browsers add and no page can forge. Null for what no browser sends.
 */
export function readRequestOrigin(request: IncomingMessage): RequestOrigin | null {
  const address = `http://${request.headers.host}${request.url}`;
  if (!URL.canParse(address)) return null;
  const site = request.headers['sec-fetch-site'];
  const destination = String(request.headers['sec-fetch-dest']);
  const resourceType = readResourceType(destination);
  return {
    url: new URL(address).href,
    resourceType,
    isOwn: site === 'same-origin' || (site === 'none' && resourceType === 'mainFrame'),
    isForeignFrame: resourceType === 'subFrame' && site !== 'same-origin' && site !== 'none',
  };
}

function readResourceType(destination: string): RequestOrigin['resourceType'] {
  if (destination === 'document') return 'mainFrame';
  return FRAME_DESTINATIONS.has(destination) ? 'subFrame' : 'other';
}
