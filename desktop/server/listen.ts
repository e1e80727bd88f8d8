import { createServer, type Server } from 'node:http';
import type { Express } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { holdAvailablePort } from '../lifecycle/find-available-port.js';
import { getApiToken } from '../security/api-auth.js';
import type { BoundApiOriginAttempt } from '../security/bound-api-origin.js';
import { createTrustedRendererUrl } from '../security/trusted-url.js';
import { writeDiscoveryFiles } from './discovery-files.js';
import type { ServerHost, ServerState } from './server-host.js';
import { reportStartFailure, sendServerReady } from './server-status.js';

const PROTECTION_MS = 15_000;
const READINESS_TIMEOUT_MS = 2000;
const RETRY_DELAY_MS = 1000;

type ListenOptions = {
  app: Express;
  port: number;
  host: ServerHost;
  originAttempt: BoundApiOriginAttempt;
  /** Starts what needs a server that answers. */
  onListening: () => void;
  clock?: Clock;
};

/**
 * The port that the main process has chosen already, else the first free one, which is kept until the server listens
 * there. Written back for everybody to read.
 */
export async function choosePort(state: ServerState): Promise<number> {
  const chosen = Number(process.env.PORT);
  if (chosen) return chosen;
  const { port, release } = await holdAvailablePort();
  state.releasePort = release;
  process.env.PORT = String(port);
  return port;
}

/** Asks for the port and returns; what follows the bind runs once it has happened. */
export function startListening(options: ListenOptions): void {
  const { app, port, host, originAttempt, onListening, clock = systemClock } = options;
  const { shell, state, settings, apiOrigin, log } = host;
  state.serverStartupTime = clock.now();
  state.serverJustStarted = true;
  apiOrigin.clear();

  function createListener(): Server {
    const listener = createServer(app);
    shell.connectPages(listener);
    return listener;
  }

  const server = originAttempt.track(createListener());
  state.expressServer = server;
  function fail(error: unknown): void {
    apiOrigin.clear(server);
    if (state.expressServer === server) state.expressServer = null;
    // Nothing came up that a closing window could disturb.
    state.serverJustStarted = false;
    reportStartFailure(host, error);
  }
  server.on('error', (error) => (server.listening ? apiOrigin.clear(server) : fail(error)));
  const address = settings.getSettings().lanBindEnabled ? '0.0.0.0' : '127.0.0.1';
  // Right before, so that nobody else can take it.
  state.releasePort();
  server.listen(port, address, async () => {
    try {
      await holdIpv6Loopback(server, createListener(), port);
    } catch (error) {
      server.close();
      fail(error);
      return;
    }
    if (server === state.expressServer) originAttempt.markListening();
    writeDiscoveryFiles({
      dataRoot: host.dataRoot,
      port,
      token: getApiToken(),
      onFailure: () => log.debugLog('[server] discovery file not written'),
    });
    onListening();
    sendServerReady(host, port);
    void openInterface(host, port, clock);
    clock.after(PROTECTION_MS, () => {
      state.serverJustStarted = false;
    });
  });
}

/**
 * The window asks for `localhost`, which may mean the IPv6 address. Whoever else listened there would be handed the
 * window's requests, so the start fails then.
 */
function holdIpv6Loopback(server: Server, twin: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    twin.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') reject(error);
      // A machine without IPv6 has nothing to hold.
      else resolve();
    });
    twin.listen(port, '::1', resolve);
    server.on('close', () => twin.close());
  });
}

/**
 * Loads the interface into the main window, which has waited for the server: before the bind, another program could
 * have answered at its address. A failing health check only costs a moment, since a page that tells what is wrong is
 * better than none.
 */
async function openInterface(
  { isDev, getMainWindow, log }: ServerHost,
  port: number,
  clock: Clock,
): Promise<void> {
  const load = () => {
    const window = getMainWindow();
    if (!window || window.isDestroyed()) return;
    const url = createTrustedRendererUrl({ isDev, port });
    window.page.load(url).catch(() => log.debugLog('[server] interface not loaded'));
  };
  try {
    const signal = AbortSignal.timeout(READINESS_TIMEOUT_MS);
    const health = await fetch(`http://127.0.0.1:${port}/api/health`, { signal });
    if (!health.ok) {
      clock.after(RETRY_DELAY_MS, load);
      return;
    }
  } catch {
    log.debugLog('[server] health check failed');
  }
  load();
}
