import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { findAvailablePort, holdAvailablePort } from './find-available-port.js';

/** Below those that the system hands out by itself: one could be gone between the look and the bind. */
const FIRST_PORT = 12_310 + (process.pid % 1000) * 10;

const servers: ReturnType<typeof createServer>[] = [];
afterEach(() => {
  for (const server of servers.splice(0)) server.close();
});

async function occupy(port: number, host: string): Promise<void> {
  const server = createServer();
  servers.push(server);
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, host, resolve));
}

test('a port held on either loopback address is not free', async () => {
  const first = await findAvailablePort(FIRST_PORT);
  await occupy(first, '127.0.0.1');
  const second = await findAvailablePort(first);
  expect(second).toBeGreaterThan(first);
  await occupy(second, '::1');
  expect(await findAvailablePort(first)).toBeGreaterThan(second);
});

test('says which ports it tried', async () => {
  const port = await findAvailablePort(FIRST_PORT);
  await occupy(port, '127.0.0.1');
  await expect(findAvailablePort(port, 1)).rejects.toThrow(
    `No available ports found in range ${port}-${port}`,
  );
});

test('who gets a held port listens there without a moment in which another program could', async () => {
  const held = await holdAvailablePort(FIRST_PORT);
  const [server, twin] = [createServer((visitor) => visitor.end('ours')), createServer()];
  servers.push(server, twin);
  held.passTo(server, twin);
  await expect(occupy(held.port, '127.0.0.1')).rejects.toThrow('EADDRINUSE');
  await expect(occupy(held.port, '::1')).rejects.toThrow('EADDRINUSE');
  const [answer] = await once(connect(held.port, '127.0.0.1'), 'data');
  expect(String(answer)).toBe('ours');
});

test('a port that is held is free at once when it is released, and not before', async () => {
  const { port, release } = await holdAvailablePort(FIRST_PORT);
  await expect(occupy(port, '127.0.0.1')).rejects.toThrow('EADDRINUSE');
  release();
  await occupy(port, '127.0.0.1');
});
