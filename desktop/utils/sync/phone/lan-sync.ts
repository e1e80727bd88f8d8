import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import express, { type Router } from 'express';
import type { SyncLanStatus } from '#shared/application/mobile-sync.js';
import type { Settings } from '../../../settings/settings.js';
import { listLanAddresses } from '../../system/http/lan-addresses.js';

export type SyncLanController = ReturnType<typeof createSyncLanController>;

const DEFAULT_SYNC_PORT = 8636;
/** Anybody in the network can begin to send a large body and never end it. */
const MAX_CONNECTIONS = 16;
/** So that nobody takes all of them, and locks out the phone. */
const MAX_CONNECTIONS_OF_ONE = 6;
/** A phone that connects asks at once. */
const MAX_SILENCE_MS = 5000;
const LAST_PORT = 65_535;
const OTHER_PORTS = 100;

/**
 * Switches the listener for the phone on and off. It is a server of its own, so that the local network never reaches
 * the API.
 */
export function createSyncLanController({
  settingsManager,
  createDeviceRoutes,
}: {
  settingsManager: Pick<Settings, 'getSettings' | 'saveSettings'>;
  createDeviceRoutes: () => Router;
}) {
  let syncLanServer: Server | null = null;
  /** The start that is under way; a stop in the meantime takes it away. */
  let starting: symbol | null = null;
  let isPortTaken = false;

  async function status(): Promise<SyncLanStatus> {
    const { mobileSyncEnabled, mobileSyncPort } = settingsManager.getSettings();
    return {
      running: syncLanServer !== null,
      enabled: mobileSyncEnabled === true,
      port: (syncLanServer && portOf(syncLanServer)) ?? (Number(mobileSyncPort) || DEFAULT_SYNC_PORT),
      isPortTaken,
      addresses: listLanAddresses(),
    };
  }

  /** With `onOtherPort` the next free port is the one for phones from now on. Never rejects. */
  async function start({ onOtherPort = false } = {}): Promise<SyncLanStatus> {
    if (syncLanServer || starting) return status();
    const attempt = Symbol('start');
    starting = attempt;
    const { port } = await status();
    const server = await bindFirst(onOtherPort ? listOtherPorts(port) : [port]);
    if (starting !== attempt) {
      // Stopped while it was binding: the later request counts.
      server?.close();
      return status();
    }
    starting = null;
    syncLanServer = server;
    if (server) {
      const choice = { mobileSyncEnabled: true, ...(onOtherPort && { mobileSyncPort: portOf(server) }) };
      // It listens, as was asked; only the next start does not know of it.
      await settingsManager.saveSettings(choice).catch(() => {});
    }
    return status();
  }

  async function bindFirst(ports: number[]): Promise<Server | null> {
    for (const port of ports) {
      try {
        const server = await listen(port);
        isPortTaken = false;
        return server;
      } catch (error) {
        isPortTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
      }
    }
    return null;
  }

  /** Rejects when the port cannot be had, or the settings hold a number that is none. */
  async function listen(port: number): Promise<Server> {
    const app = express();
    app.disable('x-powered-by');
    app.use('/api', createDeviceRoutes());
    const server = createServer({ headersTimeout: 2 * MAX_SILENCE_MS }, app);
    limitConnections(server);
    server.listen(port, '0.0.0.0');
    await once(server, 'listening');
    server.on('error', () => {
      if (syncLanServer === server) void close();
    });
    return server;
  }

  /** Rejects when the choice cannot be stored: the listener has ended all the same, but the next start would open it again. */
  async function stop(): Promise<SyncLanStatus> {
    try {
      await settingsManager.saveSettings({ mobileSyncEnabled: false });
    } finally {
      isPortTaken = false;
      await close();
    }
    return status();
  }

  /** Ends the listener and leaves the user's choice as it is, for the next start. */
  async function close(): Promise<void> {
    starting = null;
    const server = syncLanServer;
    syncLanServer = null;
    if (!server) return;
    const closed = new Promise((resolve) => server.close(resolve));
    server.closeAllConnections();
    await closed;
  }

  return { status, start, stop, close };
}

/** Who has sent no whole request yet makes way for the next one. */
function limitConnections(server: Server): void {
  /** In the order in which they came, each with the request that it sends or waits for the answer to. */
  const open = new Map<Socket, IncomingMessage | undefined>();

  server.on('connection', (socket) => {
    const ofSame = [...open.keys()].filter(({ remoteAddress }) => remoteAddress === socket.remoteAddress);
    const [slowest] = [...open].find(([, request]) => !request?.complete) ?? [];
    if (ofSame.length >= MAX_CONNECTIONS_OF_ONE) return void socket.destroy();
    if (open.size >= MAX_CONNECTIONS) (slowest ?? socket).destroy();
    if (socket.destroyed) return;
    open.set(socket, undefined);
    socket.once('close', () => open.delete(socket));
    // Until a request begins, the server itself would wait for ever.
    socket.setTimeout(MAX_SILENCE_MS, () => socket.destroy());
  });
  server.on('request', (request, response) => {
    const { socket } = request;
    open.set(socket, request);
    socket.setTimeout(0);
    response.once('finish', () => open.has(socket) && open.set(socket, undefined));
  });
}

function portOf(server: Server): number {
  // Only a server on a file has an address of another kind.
  return (server.address() as AddressInfo).port;
}

function listOtherPorts(port: number): number[] {
  const first = port < LAST_PORT - OTHER_PORTS ? port + 1 : DEFAULT_SYNC_PORT;
  return Array.from({ length: OTHER_PORTS }, (_, place) => first + place);
}
