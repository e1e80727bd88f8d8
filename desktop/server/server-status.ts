import { SERVER_STATUS_EVENT, type ServerStatus } from '#shared/application/desktop-bridge.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ServerHost } from './server-host.js';

const FAILURE_TITLE = 'Kestrelbay could not start its server';

type StatusHost = Pick<ServerHost, 'getMainWindow' | 'shell' | 'log' | 'isDev'>;

export function sendServerReady(host: StatusHost, port: number): void {
  sendStatus(host, {
    type: 'server-ready',
    port,
    mode: 'embedded-real',
    features: {
      memoryManager: true,
      surfaceContextManager: false,
      realComponents: true,
      developmentParity: true,
    },
    timestamp: new Date().toISOString(),
  });
}

/** Shown without the interface's help, since its page, or at least its bridge, comes from the server that failed. */
export function reportStartFailure(host: StatusHost, error: unknown): void {
  host.log.debugLogAlways('[server] start failed');
  const message = errorMessage(error);
  sendStatus(host, { type: 'server-start-error', error: message, timestamp: new Date().toISOString() });
  // Without a screen nobody sees a window until its address, which the terminal tells, has been opened.
  console.error(`${FAILURE_TITLE}:`, host.isDev ? error : message);
  showNotice(host, { title: FAILURE_TITLE, message }).catch(() => {
    host.log.debugLogAlways('[server] the failure could not be shown');
  });
}

async function showNotice(
  { getMainWindow, shell }: StatusHost,
  notice: { title: string; message: string },
): Promise<void> {
  const window = getMainWindow();
  if (window && !window.isDestroyed()) await window.page.loadNotice(notice);
  else await shell.dialogs.showMessage({ type: 'error', ...notice });
}

function sendStatus(host: StatusHost, status: ServerStatus): void {
  const window = host.getMainWindow();
  if (window && !window.isDestroyed()) window.page.send(SERVER_STATUS_EVENT, status);
}
