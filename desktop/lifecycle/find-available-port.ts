import { createServer } from 'node:net';

export const DEFAULT_PORT = 8765;

/** The first of the next ports on which nobody listens. */
export async function findAvailablePort(preferredPort = DEFAULT_PORT, attempts = 10): Promise<number> {
  const lastPort = preferredPort + attempts - 1;
  for (let port = preferredPort; port <= lastPort; port += 1) {
    if (await isPortFree(port)) return port;
  }
  throw new Error(`No available ports found in range ${preferredPort}-${lastPort}`);
}

/** The window asks for "localhost", which can lead to either address: a program on `::1` would get its requests. */
async function isPortFree(port: number): Promise<boolean> {
  return (await canListen(port, '127.0.0.1')) && (await canListen(port, '::1'));
}

function canListen(port: number, host: string): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer();
    probe.once('error', ({ code }: NodeJS.ErrnoException) => {
      // A machine without IPv6 has nobody on `::1` either.
      resolve(host === '::1' && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT'));
    });
    probe.listen({ port, host, exclusive: true }, () => probe.close(() => resolve(true)));
  });
}
