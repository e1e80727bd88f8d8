import { join } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getDataFolders } from '#base/paths/data-root.js';
import { writePrivateFile } from '../utils/system/encryption/private-file.js';

/**
 * Tells programs of the same user, such as the MCP bridges, where the API is and how to be let in. Without the files
 * only the bridges miss the server, so a failure stops nothing.
 */
export async function writeDiscoveryFiles(options: {
  dataRoot: string;
  port: number;
  token: string;
  onFailure: () => void;
}): Promise<void> {
  const { dataRoot, port, token, onFailure } = options;
  const { portFile, tokenFile } = locateFiles(dataRoot);
  await Promise.all([
    fileQueue.run(portFile, () => writeFileAtomic(portFile, String(port))).catch(onFailure),
    fileQueue.run(tokenFile, () => writePrivateFile(tokenFile, token)).catch(onFailure),
  ]);
}

/** The bridges would go on knocking at a port that somebody else may hold by then. The end waits for the queue. */
export function removeDiscoveryFiles(dataRoot: string, onFailure: () => void): void {
  for (const file of Object.values(locateFiles(dataRoot))) {
    fileQueue.run(file, () => rm(file, { force: true })).catch(onFailure);
  }
}

function locateFiles(dataRoot: string) {
  const { LOGS_DIR } = getDataFolders(dataRoot);
  return { portFile: join(LOGS_DIR, 'server-port'), tokenFile: join(LOGS_DIR, 'server-auth') };
}
