import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { ManagedWindow } from '../window/shell-window.js';

export type WindowAccess = ReturnType<typeof createWindowAccess>;

/**
 * Lets a browser speak for a window. A single-use address gives it a cookie, which is good for the life of the window,
 * so that reloads keep working.
 */
export function createWindowAccess() {
  const tickets = new Map<string, { managed: ManagedWindow; url: string }>();
  const keys = new Map<string, ManagedWindow>();
  const addresses = new WeakMap<ManagedWindow, string>();

  /** The address that opens `url` as the window's page. It replaces an earlier one that nobody has used. */
  function issueAddress(managed: ManagedWindow, url: string): string {
    forget(tickets, (ticket) => ticket.managed === managed);
    const ticket = randomBytes(32).toString('base64url');
    tickets.set(ticket, { managed, url });
    addresses.set(managed, new URL(url).href);
    return new URL(`/shell/open/${ticket}`, url).href;
  }

  function redeem(ticket: string): { key: string; url: string } | null {
    const found = tickets.get(ticket);
    if (!found) return null;
    tickets.delete(ticket);
    const key = randomBytes(32).toString('base64url');
    keys.set(key, found.managed);
    return { key, url: found.url };
  }

  function windowOf(request: IncomingMessage): ManagedWindow | null {
    const name = `${cookieName(request)}=`;
    const cookies = (request.headers.cookie ?? '').split('; ');
    const cookie = cookies.find((candidate) => candidate.startsWith(name));
    return (cookie && keys.get(cookie.slice(name.length))) || null;
  }

  function revoke(managed: ManagedWindow): void {
    forget(tickets, (ticket) => ticket.managed === managed);
    forget(keys, (owner) => owner === managed);
  }

  return {
    issueAddress,
    redeem,
    windowOf,
    revoke,
    /** Where the window's page is served. */
    addressOf: (managed: ManagedWindow) => addresses.get(managed),
  };
}

/** Browsers send cookies to every port of a host; the name keeps two servers' apart. */
export function cookieName(request: IncomingMessage): string {
  return `kestrelbay-window-${request.socket.localPort}`;
}

function forget<Value>(map: Map<string, Value>, isForgotten: (value: Value) => boolean): void {
  for (const [key, value] of map) if (isForgotten(value)) map.delete(key);
}
