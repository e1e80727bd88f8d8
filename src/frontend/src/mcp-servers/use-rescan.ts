import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import type { ServerScanAnswer } from '#shared/agents/mcp-servers.js';
import { reloadServers } from './use-mcp-servers.js';

/** Looks for servers anew. Those that the user has enabled are restarted by it. */
export function useRescan() {
  const { attempt, isRunning } = useAttempts();

  const rescan = () =>
    attempt({ otherwise: 'Failed to scan server manifests' }, async () => {
      const { message } = await sendJson<ServerScanAnswer>('POST', '/api/mcp-server-reload-user');
      await reloadServers();
      showToast(message, 3500, 'success');
    });

  return { isScanning: isRunning(), rescan };
}
