/*
 * Runs the real controller on a free port of this computer and talks to it by `fetch` and bare
 * sockets. Settings live in one object in memory, which the controller reads and writes and the
 * tests change directly. Each test gets a new controller, which is closed afterwards so that its
 * listener does not outlive it.
 */
import { connect, createServer } from 'node:net';
import { json, Router } from 'express';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { findTestPort } from '../../../testing/find-test-port.js';
import { createSyncLanController } from './lan-sync.js';

let settings: { mobileSyncEnabled?: boolean; mobileSyncPort: number };
/**
 * While true, `saveSettings` rejects before it changes anything.
 */
let isDiskFull: boolean;
let controller: ReturnType<typeof createSyncLanController>;

beforeEach(async () => {
  isDiskFull = false;
  settings = { mobileSyncPort: await findTestPort() };
  controller = createSyncLanController({
    settingsManager: {
      getSettings: () => settings as never,
      async saveSettings(changes) {
        if (isDiskFull) throw new Error('The disk is full');
        return Object.assign(settings, changes) as never;
      },
    },
    createDeviceRoutes: () =>
      Router()
        .use(json())
        .get('/sync/manifest', (_req, res) => void res.json({ ok: true })),
  });
});
afterEach(() => controller.close());

test('the phone reaches its own routes and nothing else', async () => {
  // The first call marks itself as under way before it waits for anything, so the second one finds
  // that mark and reports at once, with no listener yet.
  const [first, second] = await Promise.all([controller.start(), controller.start()]);
  expect([first.running, second.running]).toEqual([true, false]);
  expect(settings.mobileSyncEnabled).toBe(true);
  const url = `http://127.0.0.1:${settings.mobileSyncPort}/api`;
  expect((await fetch(`${url}/sync/manifest`)).status).toBe(200);
  expect((await fetch(`${url}/health`)).status).toBe(404);
});

test('whoever connects and says nothing leaves places for the phone, and is soon gone', async () => {
  await controller.start();
  // One address may hold 6 places, so 14 of these 20 are refused at once. The other 6 send nothing
  // and go after 5 seconds of silence.
  const idle = Array.from({ length: 20 }, () =>
    connect({ port: settings.mobileSyncPort, host: '127.0.0.1', localAddress: '127.0.0.2' }),
  );
  const isGone = idle.map(
    (socket) => new Promise((resolve) => socket.on('error', resolve).on('close', resolve)),
  );
  // The first refusal shows that this address has used up its places; the request below comes from
  // another one.
  await Promise.race(isGone);
  const read = () => fetch(`http://127.0.0.1:${settings.mobileSyncPort}/api/sync/manifest`);
  expect((await read()).status).toBe(200);
  await Promise.all(isGone);
});

test('requests that never end lock nobody out, from however many addresses they come', async () => {
  await controller.start();
  const port = settings.mobileSyncPort;
  // Three addresses with 6 sockets each stay within the limit for one address, but 18 exceed the
  // 16 places in all. The later ones, and then the `fetch`, have to push out older ones.
  const half = Array.from({ length: 18 }, (_, place) =>
    connect({ port, host: '127.0.0.1', localAddress: `127.0.0.${2 + (place % 3)}` }),
  );
  for (const socket of half) {
    // Sockets that are pushed out may report an error, which Node would throw if nobody listened.
    socket.on('error', () => {});
    // Only 1 of the 9999 announced bytes is sent, so the request never counts as complete and its
    // socket may have to make way.
    socket.write('POST /api/sync/manifest HTTP/1.1\r\nHost: a\r\nContent-Length: 9999\r\n\r\n{');
  }
  // Gives the headers time to arrive, as they end the limit on silence for these sockets.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect((await fetch(`http://127.0.0.1:${port}/api/sync/manifest`)).status).toBe(200);
  for (const socket of half) socket.destroy();
});

test('switching off counts also while the listener is still coming up', async () => {
  // Not awaited, so that `stop` takes the attempt away while it is binding; `start` then closes
  // the server that it got.
  const starting = controller.start();
  await controller.stop();
  expect(await starting).toMatchObject({ running: false, enabled: false });
  await expect(fetch(`http://127.0.0.1:${settings.mobileSyncPort}/api/sync/manifest`)).rejects.toThrow();
});

test('who switches it off hears that the next start would open it again', async () => {
  await controller.start();
  // Set only now, so that the start could still store its choice. The failed save leaves `enabled`
  // true, though the listener ends.
  isDiskFull = true;
  await expect(controller.stop()).rejects.toThrow('The disk is full');
  expect(await controller.status()).toMatchObject({ running: false, enabled: true });
});

test('a port in use leaves the choice of the user as it was, and another one can serve', async () => {
  settings.mobileSyncEnabled = true;
  const other = createServer();
  await new Promise<void>((resolve) => other.listen(settings.mobileSyncPort, '0.0.0.0', resolve));
  // Kept aside, because the next successful start overwrites the port in the settings.
  const { mobileSyncPort } = settings;
  expect(await controller.start()).toMatchObject({ running: false, enabled: true, isPortTaken: true });
  const { port, ...moved } = await controller.start({ onOtherPort: true });
  expect(moved).toMatchObject({ running: true, isPortTaken: false });
  expect(port).toBeGreaterThan(mobileSyncPort);
  expect(settings.mobileSyncPort).toBe(port);
  other.close();
});

test('a number that is no port can be corrected without a restart', async () => {
  const { mobileSyncPort } = settings;
  // Above 65535, so `listen` throws. The attempt has to be cleared all the same, or the second
  // start would return without trying.
  settings.mobileSyncPort = 70_000;
  expect(await controller.start()).toMatchObject({ running: false });
  settings.mobileSyncPort = mobileSyncPort;
  expect(await controller.start()).toMatchObject({ running: true });
});
