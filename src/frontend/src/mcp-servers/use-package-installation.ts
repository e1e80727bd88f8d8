import { useState } from 'react';
import type { InstallationLog } from '../../../shared/mcp-servers.js';
import { getJson, sendJson } from '../lib/api.js';
import { confirm } from '../lib/confirm.js';
import { useAttempts } from '../lib/use-attempts.js';
import { reloadServers, type UserServer } from './use-mcp-servers.js';
import { useServerCommands } from './use-server-commands.js';

const LOG_INTERVAL_MS = 1000;
const IS_CONSENTED = /^Consent recorded/m;
const HAS_FAILED =
  /^(?:Could not record consent|npm install failed to start|npm install exited with code (?!0$))/m;

/** Fetches what the server needs, then starts it. The server tells of its progress in a log only. */
export function usePackageInstallation(server: UserServer) {
  const { grantConsent } = useServerCommands(server);
  const [log, setLog] = useState('');
  const { attempt, isRunning } = useAttempts();
  const id = encodeURIComponent(server.id);

  async function follow(): Promise<void> {
    for (;;) {
      await new Promise((resolve) => setTimeout(resolve, LOG_INTERVAL_MS));
      const { log } = await getJson<InstallationLog>(`/api/mcp-server-install-log/${id}`);
      setLog(log);
      if (IS_CONSENTED.test(log)) return;
      if (HAS_FAILED.test(log)) throw new Error('the log of the installation says why');
    }
  }

  async function install(): Promise<void> {
    const isMeant = await confirm({
      title: `Install the packages of "${server.name}"?`,
      message:
        "npm downloads what the server's package.json names.\n\nThen the server is enabled, and runs on your computer with your user account's access. Only go on if you trust it.",
      confirmLabel: 'Install & Enable',
    });
    if (!isMeant) return;
    setLog('');
    const isInstalled = await attempt('The packages were not installed', async () => {
      await sendJson('POST', `/api/mcp-server-install/${id}`);
      await follow();
      await grantConsent();
    });
    if (!isInstalled) await reloadServers();
  }

  return { log, isInstalling: isRunning(), install };
}
