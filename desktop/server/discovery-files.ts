import { join } from 'node:path';
import { writePrivateFileSync } from '../utils/encryption/private-file.js';
import { writeFileAtomicSync } from '../utils/files/write-atomic.js';

/**
 * Tells programs of the same user, such as the MCP bridges, where the API is and how to be let in. Without the files
 * only the bridges miss the server, so a failure stops nothing.
 */
export function writeDiscoveryFiles(options: {
  dataRoot: string;
  port: number;
  token: string;
  onFailure: () => void;
}): void {
  const { dataRoot, port, token, onFailure } = options;
  const logsDir = join(dataRoot, 'logs');
  const files = [
    () => writeFileAtomicSync(join(logsDir, 'server-port'), String(port)),
    () => writePrivateFileSync(join(logsDir, 'server-auth'), token),
  ];
  for (const write of files) {
    try {
      write();
    } catch {
      onFailure();
    }
  }
}
