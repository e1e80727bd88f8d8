import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { PAGE_KEY } from '#shared/application/page-key.js';
import { tokenMatches } from '../../security/api-auth.js';
import type { ManagedWindow } from '../window/shell-window.js';

export type WindowAccess = ReturnType<typeof createWindowAccess>;

/**
 * Lets a browser speak for a window, for the window's life, so that reloads keep working. A single-use address gives it
 * two things: a cookie, which tells whose browser asks, and a key, which the page keeps. Browsers send cookies to every
 * port of a host, so another server on this machine may learn the cookie. The key never leaves the page's own origin.
 */
export function createWindowAccess() {
  const tickets = new Map<string, { managed: ManagedWindow; url: string }>();
  const cookies = new Map<string, ManagedWindow>();
  const pageKeys = new WeakMap<ManagedWindow, string>();
  const addresses = new WeakMap<ManagedWindow, string>();

  /** The address that opens `url` as the window's page. It replaces an earlier one that nobody has used. */
  function issueAddress(managed: ManagedWindow, url: string): string {
    forget(tickets, (ticket) => ticket.managed === managed);
    const ticket = createSecret();
    tickets.set(ticket, { managed, url });
    addresses.set(managed, new URL(url).href);
    return new URL(`/shell/open/${ticket}`, url).href;
  }

  function redeem(ticket: string): { cookie: string; pageKey: string; url: string } | null {
    const found = tickets.get(ticket);
    if (!found) return null;
    const { managed, url } = found;
    tickets.delete(ticket);
    const cookie = createSecret();
    cookies.set(cookie, managed);
    // One for all tabs of the window: in a second one, the first goes on.
    const pageKey = pageKeys.get(managed) ?? createSecret();
    pageKeys.set(managed, pageKey);
    return { cookie, pageKey, url };
  }

  /** Whose browser asks. That is enough to be shown pages, and for nothing else. */
  function windowOf(request: IncomingMessage): ManagedWindow | null {
    const name = `${cookieName(request)}=`;
    const sent = (request.headers.cookie ?? '').split('; ').find((each) => each.startsWith(name));
    return (sent && cookies.get(sent.slice(name.length))) || null;
  }

  /** Whether the page in the window asks, and not somebody who has come by the cookie. */
  function isFromPage(request: IncomingMessage, managed: ManagedWindow): boolean {
    const inAddress = new URLSearchParams(request.url?.split('?')[1]).get(PAGE_KEY);
    const [, forConnection] = request.headers['sec-websocket-protocol']?.split(/, */) ?? [];
    const shown = request.headers[PAGE_KEY] ?? inAddress ?? forConnection;
    return tokenMatches(shown, pageKeys.get(managed) ?? '');
  }

  function revoke(managed: ManagedWindow): void {
    forget(tickets, (ticket) => ticket.managed === managed);
    forget(cookies, (owner) => owner === managed);
  }

  return {
    issueAddress,
    redeem,
    windowOf,
    isFromPage,
    revoke,
    /** Where the window's page is served. */
    addressOf: (managed: ManagedWindow) => addresses.get(managed),
  };
}

/** The name keeps the cookies of two servers apart. */
export function cookieName(request: IncomingMessage): string {
  return `kestrelbay-window-${request.socket.localPort}`;
}

function createSecret(): string {
  return randomBytes(32).toString('base64url');
}

function forget<Value>(map: Map<string, Value>, isForgotten: (value: Value) => boolean): void {
  for (const [key, value] of map) if (isForgotten(value)) map.delete(key);
}
