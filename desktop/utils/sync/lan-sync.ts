import { createServer, type Server } from 'node:http';
import express, { type Router } from 'express';
import type { SyncLanStatus } from '../../../src/shared/mobile-sync.js';
import type { Settings } from '../../settings/settings.js';
import { listLanAddresses } from '../http/lan-addresses.js';

export type SyncLanController = ReturnType<typeof createSyncLanController>;

const DEFAULT_SYNC_PORT = 8636;
/** Anybody in the network can begin to send a large body and never end it. */
const MAX_CONNECTIONS = 16;

/**
 * Switches the listener for the phone on and off. It is a server of its own, so that the local network never reaches
 * the API. No operation rejects.
 */
export function createSyncLanController({
  settingsManager,
  createDeviceRoutes,
}: {
  settingsManager: Pick<Settings, 'getSettings' | 'saveSettings'>;
  createDeviceRoutes: () => Router;
}) {
  let syncLanServer: Server | null = null;
  /** The listener that is being bound; a stop in the meantime takes it away. */
  let starting: Server | null = null;

  async function status(): Promise<SyncLanStatus> {
    const { mobileSyncEnabled, mobileSyncPort } = settingsManager.getSettings();
    return {
      running: syncLanServer !== null,
      enabled: mobileSyncEnabled === true,
      port: Number(mobileSyncPort) || DEFAULT_SYNC_PORT,
      addresses: listLanAddresses(),
    };
  }

  async function start(): Promise<SyncLanStatus> {
    if (syncLanServer || starting) return status();
    const app = express();
    app.disable('x-powered-by');
    app.use('/api', createDeviceRoutes());
    const server = createServer(app);
    server.maxConnections = MAX_CONNECTIONS;
    starting = server;
    const { port } = await status();
    await new Promise<void>((resolve) => {
      function fail(): void {
        if (syncLanServer === server) syncLanServer = null;
        if (starting === server) starting = null;
        resolve();
      }
      server.on('error', fail);
      try {
        server.listen(port, '0.0.0.0', () => {
          if (starting === server) {
            starting = null;
            syncLanServer = server;
            saveEnabled(true);
          } else {
            // Stopped while it was binding: the later request counts.
            server.close();
          }
          resolve();
        });
      } catch {
        // The settings may hold a number that is no port.
        fail();
      }
    });
    return status();
  }

  async function stop(): Promise<SyncLanStatus> {
    saveEnabled(false);
    starting = null;
    await close();
    return status();
  }

  /** Ends the listener and leaves the user's choice as it is, for the next start. */
  async function close(): Promise<void> {
    const server = syncLanServer;
    syncLanServer = null;
    if (!server) return;
    const closed = new Promise((resolve) => server.close(resolve));
    server.closeAllConnections();
    await closed;
  }

  function saveEnabled(mobileSyncEnabled: boolean): void {
    try {
      settingsManager.saveSettings({ mobileSyncEnabled });
    } catch {
      // The listener does what was asked; only the next start does not know of it.
    }
  }

  return { status, start, stop, close };
}
