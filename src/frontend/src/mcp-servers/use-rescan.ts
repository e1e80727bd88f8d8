import { useState } from 'react';
import { sendJson } from '../lib/api.js';
import { describeFailure, type Notify } from './notify.js';

/** Looks for servers anew. Those that the user has enabled are restarted by it. */
export function useRescan({ reload, notify }: { reload: () => Promise<void>; notify: Notify }) {
  const [isScanning, setIsScanning] = useState(false);

  async function rescan() {
    setIsScanning(true);
    try {
      const { message } = await sendJson<{ message: string }>('POST', '/api/mcp-server-reload-user');
      await reload();
      notify('success', message);
    } catch (error) {
      notify('error', describeFailure('scanning server manifests', error));
    }
    setIsScanning(false);
  }

  return { isScanning, rescan };
}
