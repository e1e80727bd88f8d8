import { createServer, type Server, type Socket } from 'node:net';

export const DEFAULT_PORT = 8765;

type Receive = (visitor: Socket) => void;
const sendAway: Receive = (visitor) => visitor.destroy();
let receive = sendAway;

/** A port on both loopback addresses that no other program can take. */
export type HeldPort = {
  port: number;
  release(): void;
  /** From now on `server` listens there, and `twin` at the IPv6 address. Nobody can come in between. */
  passTo(server: Server, twin: Server): void;
};

/** For who comes to a port that is only held: a page of the last run may look there for this one. */
export function receiveVisitors(handle: Receive = sendAway): void {
  receive = handle;
}

/** The first of the next ports on which nobody listens. */
export async function findAvailablePort(preferredPort?: number, attempts?: number): Promise<number> {
  const { port, release } = await holdAvailablePort(preferredPort, attempts);
  release();
  return port;
}

/** The same, kept until it is released or passed on. `host` is that of the IPv4 address. */
export async function holdAvailablePort(
  preferredPort = DEFAULT_PORT,
  attempts = 10,
  host = '127.0.0.1',
): Promise<HeldPort> {
  const lastPort = preferredPort + attempts - 1;
  for (let port = preferredPort; port <= lastPort; port += 1) {
    const held = await hold(port, host);
    if (held) return held;
  }
  throw new Error(`No available ports found in range ${preferredPort}-${lastPort}`);
}

/** The window asks for "localhost", which can lead to either address: a program on `::1` would get its requests. */
async function hold(port: number, host: string): Promise<HeldPort | null> {
  const holder = await listen(port, host);
  const twinHolder = holder && (await listen(port, '::1'));
  if (!twinHolder) {
    holder?.close();
    return null;
  }
  return {
    port,
    release() {
      holder.close();
      twinHolder.close();
    },
    passTo(server, twin) {
      server.listen(holder).ref();
      // A machine without IPv6 has nothing to pass on.
      if (twinHolder.listening) twin.listen(twinHolder);
    },
  };
}

function listen(port: number, host: string): Promise<Server | null> {
  return new Promise((resolve) => {
    const server = createServer((visitor) => receive(visitor));
    server.once('error', ({ code }: NodeJS.ErrnoException) => {
      // A machine without IPv6 has nobody on `::1` either.
      const isAbsent = host === '::1' && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT');
      resolve(isAbsent ? server : null);
    });
    server.listen({ port, host, exclusive: true }, () => resolve(server)).unref();
  });
}
