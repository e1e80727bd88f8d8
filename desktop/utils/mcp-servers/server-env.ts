import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord, type JsonRecord } from '../../../src/shared/records.js';
import type { DebugLog } from '../dev-log/developer-log.js';
import type { LocalEncryption } from '../encryption/local-encryption.js';
import { isMissing } from '../files/json-file.js';
import { getActiveDataRoot } from '../paths/data-root.js';

type EnvServices = Pick<LocalEncryption, 'decryptLocal'> & { debugLog: DebugLog };

/** Where the user's values for a server's environment are kept. The id must be a plain folder name. */
export function getMcpServerEnvPath(dataRoot: string, serverId: string): string {
  return join(getActiveDataRoot(dataRoot), 'mcp-server-env', `${serverId}.json`);
}

/** The values, with the secret ones opened. From a damaged file there are none, and the server says what it lacks. */
export async function readServerEnv(
  path: string,
  { decryptLocal, debugLog }: EnvServices,
): Promise<JsonRecord> {
  try {
    const values: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (!isRecord(values)) throw new Error('Not a set of environment values');
    const open = (value: unknown) => (typeof value === 'string' ? decryptLocal(value) : value);
    return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, open(value)]));
  } catch (error) {
    if (!isMissing(error)) debugLog('[mcp] the environment of a server could not be read');
    return {};
  }
}
