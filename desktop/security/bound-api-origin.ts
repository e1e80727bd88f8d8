import type { Server } from 'node:net';

export type BoundApiOriginState = ReturnType<typeof createBoundApiOriginState>;
export type BoundApiOriginAttempt = ReturnType<typeof createBoundApiOriginAttempt>;

/** The port of a server that is listening right now. */
function readListeningPort(server: Server | null): number | null {
  const address = server?.listening ? server.address() : null;
  return address && typeof address === 'object' && address.port > 0 ? address.port : null;
}

/**
 * Remembers the one server of this process that has been seen listening. Only its address is given the API token
 * and the desktop bridge: a configured port says nothing about which program answers there.
 */
export function createBoundApiOriginState() {
  let bound: Server | null = null;

  function markListening(server: Server): boolean {
    bound = readListeningPort(server) === null ? null : server;
    return bound !== null;
  }

  /** Without an argument forgets any server, with one only that one. */
  function clear(server?: Server | null): void {
    if (!server || server === bound) bound = null;
  }

  function getPort(): number | null {
    const port = readListeningPort(bound);
    if (port === null) bound = null;
    return port;
  }

  function getOrigin(): string | null {
    const port = getPort();
    return port === null ? null : `http://localhost:${port}`;
  }

  return { markListening, clear, getPort, getOrigin };
}

/** One start of the server; when it fails, it must not make the state forget the server of another start. */
export function createBoundApiOriginAttempt(state: BoundApiOriginState) {
  let attempted: Server | null = null;

  return {
    track<T extends Server>(server: T): T {
      attempted = server;
      return server;
    },
    markListening: (): boolean => attempted !== null && state.markListening(attempted),
    fail(): void {
      if (attempted) state.clear(attempted);
    },
  };
}

/** The state of this process; the calls that it makes to its own API ask it for the port. */
export const rendererApiOriginState = createBoundApiOriginState();
