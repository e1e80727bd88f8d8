import { useState } from 'react';
import type { ServerScanAnswer } from '../../../shared/mcp-servers.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { describeFailure } from './describe-failure.js';
import { reloadServers } from './use-mcp-servers.js';

/** Looks for servers anew. Those that the user has enabled are restarted by it. */
export function useRescan() {
  const [isScanning, setIsScanning] = useState(false);

  async function rescan() {
    setIsScanning(true);
    try {
      const { message } = await sendJson<ServerScanAnswer>('POST', '/api/mcp-server-reload-user');
      await reloadServers();
      showToast(message, 3500, 'success');
    } catch (error) {
      showToast(describeFailure('scanning server manifests', error), 3500, 'error');
    }
    setIsScanning(false);
  }

  return { isScanning, rescan };
}
