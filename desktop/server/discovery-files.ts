import { join } from 'node:path';
import { rmSync } from '#base/files/rename-and-remove.js';
import { writeFileAtomicSync } from '#base/files/write-atomic.js';
import { getDataFolders } from '#base/paths/data-root.js';
import { writePrivateFileSync } from '../utils/system/encryption/private-file.js';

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
  const { portFile, tokenFile } = locateFiles(dataRoot);
  tryEach(
    [() => writeFileAtomicSync(portFile, String(port)), () => writePrivateFileSync(tokenFile, token)],
    onFailure,
  );
}

/** The bridges would go on knocking at a port that somebody else may hold by then. */
export function removeDiscoveryFiles(dataRoot: string, onFailure: () => void): void {
  const { portFile, tokenFile } = locateFiles(dataRoot);
  tryEach([() => rmSync(portFile, { force: true }), () => rmSync(tokenFile, { force: true })], onFailure);
}

function locateFiles(dataRoot: string) {
  const { LOGS_DIR } = getDataFolders(dataRoot);
  return { portFile: join(LOGS_DIR, 'server-port'), tokenFile: join(LOGS_DIR, 'server-auth') };
}

function tryEach(steps: (() => void)[], onFailure: () => void): void {
  for (const step of steps) {
    try {
      step();
    } catch {
      onFailure();
    }
  }
}
