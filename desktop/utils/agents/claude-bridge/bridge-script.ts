import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { resolveDataRoot } from '#base/paths/data-root.js';

/** The script ships as it is, whereas the build moves this module; both lie below the folder of `package.json`. */
export function findBridgeScript(folderName: 'mcp-bridge' | 'mcp-bridge-external'): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json')) && dirname(folder) !== folder) folder = dirname(folder);
  return join(folder, 'desktop', folderName, 'index.js');
}

/** Whoever starts a bridge does so without this application's environment, so it must be told an unusual data root. */
export function describeDataRoot(dataRoot: string, homeDir = homedir()): { KESTRELBAY_DATA_ROOT?: string } {
  const isUsualRoot = dataRoot === resolveDataRoot({}, process.platform, homeDir);
  return isUsualRoot ? {} : { KESTRELBAY_DATA_ROOT: dataRoot };
}
