import { once } from 'node:events';
import { createServer, get, type IncomingMessage, type Server } from 'node:http';
import type { Express } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { type HeldPort, holdAvailablePort } from '../lifecycle/find-available-port.js';
import { getApiToken } from '../security/api-auth.js';
import type { BoundApiOriginAttempt } from '../security/bound-api-origin.js';
import { createTrustedRendererUrl } from '../security/trusted-url.js';
import { writeDiscoveryFiles } from './discovery-files.js';
import type { ServerHost } from './server-host.js';
import { reportStartFailure, sendServerReady } from './server-status.js';

const PROTECTION_MS = 15_000;
const READINESS_TIMEOUT_MS = 2000;
const RETRY_DELAY_MS = 1000;

type ListenOptions = {
  app: Express;
  heldPort: HeldPort;
  host: ServerHost;
  originAttempt: BoundApiOriginAttempt;
  /** Starts what needs a server that answers. Who waits for the server itself comes first. */
  onListening: () => void;
  clock?: Clock;
};

/**
 * Keeps a port for the server until it listens there: the one that was asked for, else the first free one. Written back for
 * everybody to read.
 */
export async function choosePort({
  state,
  settings,
}: Pick<ServerHost, 'state' | 'settings'>): Promise<HeldPort> {
  if (state.heldPort) return state.heldPort;
  const askedPort = Number(process.env.PORT) || undefined;
  const address = settings.isLanBindEnabled() ? '0.0.0.0' : '127.0.0.1';
  const held = await holdAvailablePort(askedPort, askedPort && 1, address);
  process.env.PORT = String(held.port);
  state.heldPort = held;
  return held;
}

/** Takes over the port and returns; what follows runs once the server listens. */
export function startListening(options: ListenOptions): void {
  const { app, heldPort, host, originAttempt, onListening, clock = systemClock } = options;
  const { shell, state, apiOrigin, log } = host;
  const { port } = heldPort;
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
  const twin = createListener();
  server.on('close', () => twin.close());
  server.on('listening', () => {
    if (server === state.expressServer) originAttempt.markListening();
    const discoverable = writeDiscoveryFiles({
      dataRoot: host.dataRoot,
      port,
      token: getApiToken(),
      onFailure: () => log.debugLog('[server] discovery file not written'),
    });
    sendServerReady(host, port);
    void Promise.all([discoverable, openInterface(host, port, clock)]).then(onListening);
    clock.after(PROTECTION_MS, () => {
      state.serverJustStarted = false;
    });
  });
  state.heldPort = null;
  heldPort.passTo(server, twin);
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
    // The first `fetch` of a process loads a library of its own, for which the interface would wait.
    const request = get(`http://127.0.0.1:${port}/api/health`, { signal });
    const [health] = (await once(request, 'response')) as [IncomingMessage];
    health.resume();
    if (health.statusCode !== 200) {
      clock.after(RETRY_DELAY_MS, load);
      return;
    }
  } catch {
    log.debugLog('[server] health check failed');
  }
  load();
}
